import { guard } from './core/calls'
import { preparePage } from './page'
import { iniciaAplicativo } from './start'

// Where the browser won't do, `index.html` has said so.
if (!document.getElementById('lblNavegador')) {
  preparePage()
  guard(iniciaAplicativo)
}
