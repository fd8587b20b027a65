import { rest } from '../core/rest'

/**
 * Looks for what became of a charge, again after each pause, until that is known or enough looks were in vain. One that got
 * no answer isn't counted: it may have been paid long before the server is back.
 */
export async function looksAgain(
  { pause, count }: { pause: number; count: number },
  isOver: (onSilence: () => boolean) => Promise<unknown>,
): Promise<void> {
  let left = count
  const onSilence = (): boolean => {
    left++
    return true
  }
  while (left-- > 0) {
    await rest(pause)
    if (await isOver(onSilence)) return
  }
}
