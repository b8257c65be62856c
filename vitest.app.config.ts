import { defineConfig } from 'vitest/config'

/** The whole app in a real browser, each test with a local network of its own: `npx vitest run --config vitest.app.config.ts`. */
export default defineConfig({
  test: {
    include: ['test/app/**/*.test.ts'],
    globalSetup: 'test/app/browser.ts',
    // A busy machine takes its time, and a test that passes loses nothing by it.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    maxWorkers: 4,
    // A busy machine is slower, not wrong.
    expect: { poll: { timeout: 180_000 } },
    // The least that the app opens: see `newFileCost`.
    env: { KEY_COST: '32768' },
  },
})
