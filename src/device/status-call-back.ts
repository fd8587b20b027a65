import { callByName } from '../core/calls'
import type { Name, Taking } from '../core/names'

/** The `statusChangeCallBack` of an operation. A plug-in knows no registry: it looks for that name on the window. */
export function statusCallBack<N extends Name>(name: N & Taking<N, [string]>): string {
  const call = callByName as (name: Name, status: string) => void
  Object.assign(globalThis, { [name]: (status: unknown) => call(name, String(status)) })
  return name
}
