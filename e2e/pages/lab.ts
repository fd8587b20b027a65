// The product's page with its pieces within reach of tests, which can't import them in the browser.

import { registerFunctions } from '../../src/core/calls'
import * as records from '../../src/core/records/store'
import { type Call, ChamaServicoAjax } from '../../src/core/server/link'
import { preparePage } from '../../src/page'
import { iniciaAplicativo } from '../../src/start'
import * as ui from '../../src/ui'
import { listKind } from '../../src/ui/dialogs/list-kinds'
import * as work from './work'

preparePage()

const chosen: string[] = []
const answers: { texto: string; Parametros: Call['Parametros'] }[] = []
registerFunctions([
  {
    retornaTeste(texto: string, { Parametros }: Call) {
      answers.push({ texto, Parametros })
    },
    respostaTeste(texto: string) {
      chosen.push(texto)
    },
  },
])

const lab = {
  ChamaServicoAjax: ChamaServicoAjax as (...args: unknown[]) => Promise<string>,
  answers,
  records,
  work,
  /** The page is only prepared: a test that wants the whole application starts it. */
  iniciaAplicativo,
  ui,
  listKind,
  chosen,
}
export type Lab = typeof lab
Object.assign(window, { lab })
