import { iniciaAplicativo } from './core/start'
import { preparePage } from './page'

preparePage()
iniciaAplicativo()
