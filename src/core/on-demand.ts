// Libraries that few screens need are fetched when the first of those opens.

/**
 * Gives the way to a module of its own file. A browser never asks again for a module that it has failed to get, so the
 * next attempt asks under a new address: a moment without Wi-Fi must not cost a screen for the rest of the night.
 */
export function onDemand<Module>(load: () => Promise<Module>): () => Promise<Module> {
  let loading: Promise<Module> | undefined
  let address: string | undefined
  let attempts = 0
  const again = (): Promise<Module> => import(/* @vite-ignore */ `${address}?attempt=${++attempts}`)
  return () => {
    loading ??= (address ? again() : load()).catch((cause) => {
      loading = undefined
      // Only the browser's message knows the address that the build gave the module.
      address ??= /\S+\.js$/.exec(String(cause))?.[0]
      throw new Error('Falha na conexão ao carregar esta tela. Abra-a novamente.', { cause })
    })
    return loading
  }
}
