import { guard } from './core/calls'
import { preparePage } from './page'
import { iniciaAplicativo } from './start'

preparePage()
guard(iniciaAplicativo)
