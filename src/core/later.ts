// Steps that a flow already calls and whose screens are still to come. Each says what the user asked for, so that
// a touch is never silent. When the function exists, its entry goes and its callers call it directly.
import { Toast } from '../ui/toast'
import { callByName, isName } from './calls'

export const later = {} as const satisfies Record<string, string>

export function callLater(name: keyof typeof later, ...args: unknown[]): void {
  if (isName(name)) (callByName as (name: string, ...args: unknown[]) => void)(name, ...args)
  else Toast(`${later[name]}: ainda não disponível neste terminal`)
}
