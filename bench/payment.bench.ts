// How long the next customer waits once a sale is paid.
import { test } from 'vitest'
import { startSelling } from '../e2e/support/selling'
import { measured, median } from './table'

test('paying', async () => {
  const page = await startSelling()
  const opening: number[] = []
  const finishing: number[] = []
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  const timed = async (times: number[], touch: string, until: () => Promise<unknown>) => {
    await page.waitForTimeout(450)
    const start = performance.now()
    await button(touch).click()
    await until()
    times.push(performance.now() - start)
  }
  for (let sale = 0; sale < 10; sale++) {
    await button(/^Chope IPA/).click()
    await timed(opening, 'Receber', () => button('Dinheiro').waitFor())
    await page.waitForTimeout(450)
    await button('Dinheiro').click()
    await timed(finishing, 'Finalizar', () => button(/^Chope IPA/).click({ trial: true }))
  }
  measured({ what: 'touch to payment screen, median of 10', ms: median(opening), limit: 300 })
  measured({ what: '"Finalizar" to the next customer, median of 10', ms: median(finishing), limit: 1500 })
})
