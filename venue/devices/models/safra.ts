import { cardTerminal } from '../page/card-terminal'
import { digits, filled, taking } from '../page/fields'
import { slip } from '../page/reader'

const refused = ({ wrongPin }: { wrongPin: boolean }) => ({ resultadoTransacao: wrongPin ? 4 : 2 })

export default cardTerminal({
  id: 'safra',
  name: 'Safra Pay',
  printer: 'Safra Pay',
  plugin: '',
  object: 'SafraPayIngenico',
  operations: ({ reader }) => ({
    IniciarTransacao: taking(
      { valor: digits, tipoTransacao: filled, numeroParcelas: [1], identificadorAutomacao: 'whole' },
      ({ valor, tipoTransacao, identificadorAutomacao }) =>
        reader.sell(valor, tipoTransacao, {
          done: (charge) => ({
            resultadoTransacao: 1,
            nsuTransacao: charge.nsu,
            identificadorTransacaoAutomacao: identificadorAutomacao,
            aut: charge.authorisation,
            bandeira: charge.brand,
            comprovanteViaLojista: slip('VIA ESTABELECIMENTO', charge),
            comprovanteViaPortador: slip('VIA CLIENTE', charge),
          }),
          prints: true,
          refused,
        }),
    ),
    CancelarTransacao: taking(
      { tipoTransacao: ['CANCELAMENTO_VIA_NSU'], identificadorAutomacao: 'whole', nsuTransacao: digits },
      ({ nsuTransacao }) =>
        reader.refund(({ nsu }) => nsu === nsuTransacao, {
          done: ({ nsu }) => ({ resultadoTransacao: 3, nsuTransacao: nsu }),
          prints: true,
          refused,
        }),
    ),
  }),
})
