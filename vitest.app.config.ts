import { defineConfig } from 'vitest/config'

/** The whole app in a real browser, each test with a local network of its own: `npx vitest run --config vitest.app.config.ts`. */
export default defineConfig({
  test: {
    include: ['test/app/**/*.test.ts'],
    globalSetup: 'test/app/browser.ts',
    testTimeout: 120_000,
    hookTimeout: 120_000,
    maxWorkers: 4,
  },
})
