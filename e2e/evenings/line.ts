// A bad line between a device and the venue: requests are lost before or after they arrive, come late, come twice,
// overtake one another, and never end.
import type { BrowserContext, Route } from 'playwright-core'
import type { Dice } from './dice'

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** Puts a device on a line on which so many of a hundred requests go wrong. Gives back what makes it good again. */
export async function badLine(context: BrowserContext, pagePort: number, dice: Dice, wrong: number) {
  let good = false
  const reachesVenue = ({ port }: URL) => Number(port) > pagePort && Number(port) <= pagePort + 2

  async function carry(route: Route): Promise<void> {
    if (good || !dice.hits(wrong)) return route.fallback()
    const mishaps = {
      'request lost': () => route.abort(),
      'answer lost': async () => {
        await route.fetch()
        await route.abort()
      },
      // It arrives, and the line stays open.
      silence: () => route.fetch(),
      late: async () => {
        await wait(dice.hits(10) ? 30_000 : dice.upTo(6000))
        await route.fallback()
      },
      twice: async () => {
        await route.fetch()
        await route.fallback()
      },
    }
    await dice.oneOf(Object.values(mishaps))()
  }
  // A page that has ended waits for nothing.
  await context.route(reachesVenue, (route) => carry(route).catch(() => {}))
  return () => {
    good = true
  }
}
