import { readFileSync } from 'node:fs'
import { defineConfig } from 'vitest/config'
import { testOrder } from './scripts/test-order.ts'

const { version } = JSON.parse(readFileSync(new URL('package.json', import.meta.url), 'utf8'))

export default defineConfig({
  base: './',
  define: { __VERSION__: JSON.stringify(version) },
  build: { target: 'es2022', chunkSizeWarningLimit: 2000 },
  test: {
    environment: 'happy-dom',
    setupFiles: ['src/test-day.ts', 'src/clear-timers.ts'],
    include: ['src/**/*.test.ts', 'venue/**/*.test.ts'],
    // Several runs may share a machine: a test that waits for the disk or for children isn't broken by that.
    testTimeout: 30_000,
    sequence: testOrder,
    clearMocks: true,
  },
})
