import { guard } from './core/calls'
import { iniciaAplicativo } from './core/start'
import { preparePage } from './page'

preparePage()
guard(iniciaAplicativo)
