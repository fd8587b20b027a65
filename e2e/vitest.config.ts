import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    root: '.',
    include: ['e2e/**/*.test.ts'],
    globalSetup: 'e2e/support/build.ts',
    // Dozens of devices come and go on one machine: each is one process, and draws without a graphics card.
    provide: { browserFlags: ['--disable-site-isolation-trials', '--in-process-gpu', '--disable-gpu'] },
    expect: { poll: { timeout: 10_000 } },
    testTimeout: 60_000,
    hookTimeout: 60_000,
    maxWorkers: 4,
    // CI's machine may be busy for a moment. A fault fails twice.
    retry: process.env.CI ? 1 : 0,
  },
})
