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
import { rest } from '../../../src/core/rest'
import type { Model as Printer } from '../../../src/device/models'
import { type Content, element, html } from '../../../src/ui/html'

export interface Model {
  /** How the address names it: `/aparelho/?modelo=stone`. */
  id: string
  name: string
  /** What it is set up as. */
  printer: Printer
  /** Stands on a counter, with a large screen. */
  large?: boolean
  equip: (device: Device) => void
}

/** Between the answers of a rough device, in ms. */
const betweenAnswers = 3000

export type Options = Record<string, unknown>
/** What it returns goes to the success callback, and the message of what it throws to the error callback. */
export type Operation = (options: Options) => unknown

export interface Panel {
  root: HTMLElement
  /** Somebody has to act in it: it comes into sight, also on a phone, until this is called with false. */
  attention: (wanted?: boolean) => void
}

type Callback = (value: unknown) => void

/** What a rough device answers to one call: several times, or in contradiction. */
export class Answers {
  constructor(readonly all: readonly ['done' | 'failed', value: unknown][]) {}
}

export class Device {
  /** The operation that never answers. */
  silent = ''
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
      Object.assign(object ? objects[object]! : objects, { [name]: this.#withCallbacks(name, operation) })
  }

  /** A polite device ends each call in one of its two callbacks, which come after the options where there are any. */
  #withCallbacks(name: string, operation: Operation) {
    return async (...parameters: unknown[]): Promise<void> => {
      const [done, failed] = parameters.splice(-2) as [Callback, Callback]
      if (name === this.silent) return
      try {
        const answered = await operation((parameters[0] ?? {}) as Options)
        if (!(answered instanceof Answers)) return done(answered)
        for (const [how, value] of answered.all) {
          const answer = how === 'done' ? done : failed
          answer(value)
          await rest(betweenAnswers)
        }
      } catch (error) {
        failed(error instanceof Error ? error.message : String(error))
      }
    }
  }

  /** What the application can ask of the device. */
  get operations(): string[] {
    const objects = Object.values(this.plugins).flatMap((plugin) => Object.values(plugin))
    return [...new Set(objects.flatMap((object) => Object.keys(object)))].sort()
  }

  /** The power fails, whatever is going on; switched on again, the application starts anew. */
  power(on: boolean): void {
    document.querySelector('iframe')!.src = on ? '/aparelho/pdv' : 'about:blank'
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
