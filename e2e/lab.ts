// The product's page with its pieces within reach of tests, which can't import them in the browser.
import '../src/main'
import { registerFunctions } from '../src/core/calls'
import { type Call, ChamaServicoAjax } from '../src/core/link'

const answers: { texto: string; Parametros: Call['Parametros'] }[] = []
registerFunctions([
  {
    retornaTeste(texto: string, { Parametros }: Call) {
      answers.push({ texto, Parametros })
    },
  },
])

const lab = { ChamaServicoAjax: ChamaServicoAjax as (...args: unknown[]) => Promise<string>, answers }
export type Lab = typeof lab
Object.assign(window, { lab })
