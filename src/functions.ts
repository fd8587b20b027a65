// Every subsystem, joined, so that a function can be called by its name. The type serves the compiler and the
// list serves the page: both grow by one line a subsystem.
import * as core from './core'
import * as ui from './ui'

export const modules = [core, ui]
export type Functions = typeof core & typeof ui
