// What the browser itself says that a page costs.
import type { Page } from 'playwright-core'

export async function probe(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  // The page's own time, whatever else the machine is doing.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const metric = async (name: string): Promise<number> =>
    (await devtools.send('Performance.getMetrics')).metrics.find((found) => found.name === name)!.value
  return {
    metric,
    /** What the page holds on to. */
    async size(): Promise<{ nodes: number; listeners: number; megabytes: number }> {
      await devtools.send('HeapProfiler.collectGarbage')
      return {
        nodes: await metric('Nodes'),
        listeners: await metric('JSEventListeners'),
        megabytes: (await metric('JSHeapUsedSize')) / 2 ** 20,
      }
    },
    slowDown: (rate: number) => devtools.send('Emulation.setCPUThrottlingRate', { rate }),
  }
}
