import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'
import { LongFirst } from './scripts/test-order.ts'

/** How long a step of a walk may take: a busy machine is slower, not wrong. A shorter one of a walk's own is what that walk tests. */
const PATIENCE_MS = 300_000

/**
 * The whole app in a real browser, each test with a local network of its own: `npx vitest run --config vitest.app.config.ts`.
 * SLOWER=6 slows the processor of every page so many times, and nothing else on the machine.
 */
export default defineConfig({
  test: {
    include: ['test/app/**/*.test.ts'],
    globalSetup: 'test/app/browser.ts',
    // A worker loads the packages once for all its files.
    setupFiles: ['test/setup.ts'],
    isolate: false,
    // A busy machine takes its time, and a test that passes loses nothing by it.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    // A walk keeps more than one core busy, and needs about 1 GB.
    maxWorkers: Math.ceil(0.6 * availableParallelism()),
    sequence: { sequencer: LongFirst },
    expect: { poll: { timeout: PATIENCE_MS } },
    provide: { patience: PATIENCE_MS },
    // The least that the app opens: see `newFileCost`.
    env: { KEY_COST: '32768' },
  },
})
