// What the device's shell offers around the page. It is looked up at each use, because the shell loads it late; a
// browser has a way of its own, or none.
import { ehApp } from './plugins'

type Done<T = void> = (value: T) => void

interface Shell {
  cordova?: {
    plugins?: {
      diagnostic?: {
        getCameraAuthorizationStatus(done: Done<string>, failed: Done<unknown>): void
        requestCameraAuthorization(done: Done<string>, failed: Done<unknown>): void
      }
    }
  }
  device?: { uuid?: string; model?: string; platform?: string }
  StatusBar?: { backgroundColorByHexString(colour: string): void; overlaysWebView(overlays: boolean): void }
  plugins?: { bringtofront?: () => void; insomnia?: { keepAwake(): void; allowSleepAgain(): void } }
  navigator: { app?: { exitApp(): void } }
}

const shell = (): Shell => globalThis as unknown as Shell

/** Ends when the shell has loaded what it offers; at once in a browser. */
export const deviceReady = async (): Promise<void> => {
  if (ehApp())
    await new Promise((resolve) => document.addEventListener('deviceready', resolve, { once: true }))
}

/** Closes the application. A browser may refuse to close a tab that the user opened. */
export function closeApplication(): void {
  if (ehApp()) shell().navigator.app?.exitApp()
  else window.close()
}

export const bringToFront = (): void => shell().plugins?.bringtofront?.()

/** Keeps the display on, or lets it sleep again. */
export function keepAwake(awake: boolean): void {
  shell().plugins?.insomnia?.[awake ? 'keepAwake' : 'allowSleepAgain']()
}

export const deviceModel = (): string | undefined => shell().device?.model

export const deviceUUID = (): string | undefined => shell().device?.uuid

const plataformas = { android: 1, ios: 2, computer: 3 }

function retornaPlataforma(): number {
  const name = shell().device?.platform?.toLowerCase() ?? ''
  if (!ehApp() || ['win32', 'wow64', 'win64'].includes(name)) return plataformas.computer
  return ['iphone', 'ipad'].includes(name) ? plataformas.ios : plataformas.android
}

export const ehIOS = (): boolean => retornaPlataforma() === plataformas.ios

/** Gives the status bar a colour and a place of its own above the page. */
export function placeStatusBar(colour: string): void {
  shell().StatusBar?.overlaysWebView(false)
  shell().StatusBar?.backgroundColorByHexString(colour)
}

const camera = () => {
  const permissions = shell().cordova?.plugins?.diagnostic
  if (!permissions) throw new Error('Este aparelho não informa a permissão da câmera')
  return permissions
}

const allows = (status: string): boolean => /^(granted|authorized)/i.test(status)

/** Whether the user has allowed the camera. */
export const isCameraAllowed = (): Promise<boolean> =>
  new Promise((resolve, reject) => {
    camera().getCameraAuthorizationStatus((status) => resolve(allows(status)), reject)
  })

/** Asks the user to allow the camera, and tells whether that was done. */
export const askForCamera = (): Promise<boolean> =>
  new Promise((resolve) => {
    camera().requestCameraAuthorization(
      (status) => resolve(allows(status)),
      () => resolve(false),
    )
  })
