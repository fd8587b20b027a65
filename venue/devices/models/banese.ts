import { cardTerminal } from '../page/card-terminal'
import type { Options } from '../page/device'
import { digits, filled, taking } from '../page/fields'
import { type Charge, type Refusal, slip } from '../page/reader'

const common = { valor: 'whole', tipoPagamento: filled, imprimirComprovante: 'boolean' } as const

export default cardTerminal({
  id: 'banese',
  name: 'Banese',
  printer: 'Banese L300',
  plugin: 'Banese',
  object: 'BanesePOS',
  operations({ reader }) {
    const replies = ({ imprimirComprovante }: Options) => ({
      done: (charge: Charge) => ({
        nsu: charge.nsu,
        cAut: charge.authorisation,
        bandeira: charge.brand,
        viaCliente: slip('VIA CLIENTE', charge),
        viaEstab: slip('VIA ESTABELECIMENTO', charge),
        statusResp: { mensagem: 'Transação OK' },
      }),
      refused: ({ text }: Refusal) => ({ nsu: '', statusResp: { mensagem: text } }),
      prints: imprimirComprovante === true,
    })
    return {
      IniciarTransacao: taking({ ...common, parcelas: ['1'] }, (options) =>
        reader.sell(options.valor, options.tipoPagamento, replies(options)),
      ),
      CancelarTransacao: taking({ ...common, transacaoNsu: digits }, (options) =>
        reader.refund(
          ({ nsu, cents, type }) =>
            nsu === options.transacaoNsu && cents === options.valor && type === options.tipoPagamento,
          { ...replies(options), fails: true },
        ),
      ),
    }
  },
})
