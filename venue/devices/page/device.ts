// What a stand-in is given to play a part of the device. A stand-in is one file of `parts/`, found by itself, whose
// default export equips the device; a file of `models/` is a kind of device that can be chosen.
//
//     export default function scale(device: Device): void {
//       if (device.model.id !== 'elgin') return
//       const { root } = device.panel('Balança', html`<input type="number" value="0.5" />`)
//       device.offer('QuelvaraPluginsIntegration', 'ElginM10Terminal', {
//         LerPesoBalanca: () => root.querySelector('input')!.value,
//       })
//     }
import { type Content, element, html } from '../../../src/ui/html'

export interface Model {
  /** How the address names it: `/aparelho/?modelo=stone`. */
  id: string
  name: string
  /** Its `configImpressoraLocal`. */
  printer: number
  /** Stands on a counter, with a large screen. */
  large?: boolean
  equip: (device: Device) => void
}

export type Options = Record<string, unknown>
/** What it returns goes to the success callback, and the message of what it throws to the error callback. */
export type Operation = (options: Options) => unknown

export interface Panel {
  root: HTMLElement
  /** Somebody has to act in it: it comes into sight, also on a phone, until this is called with false. */
  attention: (wanted?: boolean) => void
}

type Callback = (value: unknown) => void

/** Each call ends in exactly one of its two callbacks, which come after the options where there are any. */
const withCallbacks =
  (operation: Operation) =>
  (...parameters: unknown[]): void => {
    const [done, failed] = parameters.splice(-2) as [Callback, Callback]
    Promise.resolve((parameters[0] ?? {}) as Options)
      .then(operation)
      .then(done, (error) => failed(error instanceof Error ? error.message : String(error)))
  }

export class Device {
  /** What the application finds as `cordova.plugins`. */
  readonly plugins: Record<string, Record<string, object>> = {}
  readonly #starts: ((application: Window) => void)[] = []
  #application: Window | undefined

  constructor(
    readonly model: Model,
    private readonly side: HTMLElement,
    private readonly openSide: (open: boolean) => void,
  ) {}

  /** Gives an object of a plug-in these operations, beside those that it has. Without an object, the plug-in itself. */
  offer(plugin: string, object: string | undefined, operations: Record<string, Operation>): void {
    this.plugins[plugin] ??= {}
    const objects = this.plugins[plugin]
    if (object) objects[object] ??= {}
    for (const [name, operation] of Object.entries(operations))
      Object.assign(object ? objects[object]! : objects, { [name]: withCallbacks(operation) })
  }

  /** Runs each time that the application starts, before its first line: for what a shell puts on its `window`. */
  onStart(step: (application: Window) => void): void {
    this.#starts.push(step)
  }

  started(application: Window): void {
    this.#application = application
    for (const step of this.#starts) step(application)
  }

  /** Tells a step of an operation to the function that its `statusChangeCallBack` names. */
  report({ statusChangeCallBack }: Options, status: string): void {
    const functions = this.#application as unknown as Record<string, Callback | undefined>
    functions[String(statusChangeCallBack)]?.(status)
  }

  /** A card beside the screen. */
  panel(title: string, content: Content): Panel {
    const root = element(html`<section aria-label="${title}"><h2>${title}</h2>${content}</section>`)
    this.side.append(root)
    return {
      root,
      attention: (wanted = true) => {
        root.classList.toggle('attention', wanted)
        this.openSide(wanted)
        if (wanted) root.scrollIntoView({ block: 'nearest' })
      },
    }
  }
}
