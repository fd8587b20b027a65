// Requests too long for an address, and those that must never be cut short: the server gives an id, takes the
// parameters under it, and is asked for the result once a second.

import { Toast } from '../../ui/toast'
import { jsonConfiguracoes } from '../downloaded/settings'
import { rest } from '../rest'
import { boolean, readOne, shape, text } from '../shape'
import { ehNumerico } from '../text'
import { getAddress, mainTarget, type Parameters, postBody } from './address'
import { reportSilence } from './failures'
import { type Call, deliver, type Ending, type Service } from './link'
import { NoReply, type Reply } from './reply-frame'
import { get, post } from './transport'
import { watch } from './watch'

/** The server's word on a long request. */
const Situation = shape({
  StatusOK: boolean,
  /** It failed at the request; `Resposta` says how. */
  Exeption: boolean,
  Resposta: text,
})

// The long request that the user waits for. Until it has ended, or for 10 s, a second touch sends nothing.
let waitedFor: Call | undefined

/** Sends a long request and hands its result to the reply function, as a short one's. */
export async function ChamaServicoAjaxPost(call: Call): Promise<Ending> {
  const release = (): void => {
    if (waitedFor === call) waitedFor = undefined
  }
  // What runs in the background waits for nobody and holds nobody up.
  if (call.screen === 'covered') {
    if (waitedFor) {
      Toast('Aguarde, função em andamento')
      return 'busy'
    }
    waitedFor = call
    setTimeout(release, 10000)
  }
  const endWatch = watch(call)
  try {
    const reply = await ask(call)
    endWatch()
    if (reply === 'unfinished') reportSilence(call, reply)
    return typeof reply === 'string' ? reply : deliver(call, reply)
  } catch (error) {
    const unread = error instanceof SyntaxError ? 'garbled' : 'unreachable'
    const reason = error instanceof NoReply ? error.reason : unread
    reportSilence(call, reason, error instanceof NoReply ? error.detail : '')
    return reason
  } finally {
    endWatch()
    release()
  }
}

/** The three legs: an id, the parameters, and the result. Without a result, how it ended. */
async function ask(call: Call): Promise<Reply | Ending> {
  const id = await question('RetornaIDGET', 'retornarRetornaIDGET', {
    IDParceiro: jsonConfiguracoes.IDParceiro,
  })
  if (id.name === 'callBackEX') return id
  if (!ehNumerico(id.text)) {
    Toast(`Erro Requisicao Servidor: ${id.text}`)
    return 'refused'
  }
  const IDPost = Number(id.text)
  await Promise.all([rest(100), call.beforePost?.(IDPost)])
  // Whatever becomes of it, only the polls can tell: it may arrive and never be answered.
  post(`${mainTarget().origin}/`, postBody(call.servico, IDPost, call.Parametros)).catch(console.warn)
  await rest(500)
  for (let polls = 1; ; polls++) {
    const reply = await poll(IDPost)
    if (reply?.name === 'callBackEX') return reply
    if (reply) {
      const situation = readOne(Situation, reply.text)
      if (!situation) {
        Toast('Erro na solicitacao de postagem no servidor!')
        return 'refused'
      }
      if (situation.StatusOK && call.resultBy) return question(call.resultBy, call.resposta, { IDPost })
      if (situation.StatusOK || situation.Exeption)
        return { name: call.resposta, text: situation.Resposta.replaceAll("'", '') }
    }
    if (polls >= call.time / 1000) return 'unfinished'
    await rest(1000)
  }
}

/** Asks for the result. A network that was away for a moment doesn't end the request: the next poll asks again. */
async function poll(IDPost: number): Promise<Reply | undefined> {
  try {
    return await question('RetornaSituacaoGet', 'retornaverificaRetornoPost', { IDPost })
  } catch (error) {
    if (error instanceof NoReply && error.reason === 'unreachable') return undefined
    throw error
  }
}

/** One short question to the server that works on the request, answered within 15 s or not at all. */
function question(servico: Service, resposta: string, parametros: Parameters): Promise<Reply> {
  const { address } = getAddress(mainTarget(), servico, resposta, parametros)
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new NoReply('silent')), 15000)
    get(address, [resposta, 'callBackEX'])
      .then(resolve, reject)
      .finally(() => clearTimeout(timer))
  })
}
