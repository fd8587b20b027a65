// A step of the product, run by its name as a touch on a button of its own would.
import type { Page } from 'playwright-core'

export const run = (page: Page, action: string, ...args: unknown[]): Promise<void> =>
  page.evaluate(
    ([action, args]) => {
      const button = document.createElement('button')
      Object.assign(button.dataset, { action, args })
      document.body.append(button)
      button.click()
      button.remove()
    },
    [action, JSON.stringify(args)] as const,
  )
