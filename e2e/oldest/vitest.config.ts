import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import usual from '../vitest.config.ts'

export default defineConfig({
  ...usual,
  test: {
    ...usual.test,
    include: ['e2e/nights/{bar,delivery-kitchen}.test.ts'],
    alias: { 'playwright-core': fileURLToPath(new URL('node_modules/playwright-core', import.meta.url)) },
  },
})
