import { defineConfig } from 'vitest/config'
import { scriptText } from './scripts/script-text.ts'
import { AlikeTogether } from './scripts/test-order.ts'

/** They run the whole wallet. */
const FACADE = [
  'src/facade/**/*.test.ts',
  'src/**/killed.test.ts',
  'src/apps/casino/cage/*.test.ts',
  'src/pieces/listings/listings.test.ts',
]

/** Newer versions of Node.js have a storage of their own, which would stand where a test puts that of a page. */
const WITHOUT_STORAGE = ['--no-experimental-webstorage'].filter((flag) => process.allowedNodeEnvironmentFlags.has(flag))

/** Loading the code costs more than testing it, so a worker loads the packages once for all its files: see `test/setup.ts`. */
export default defineConfig({
  plugins: [scriptText()],
  test: {
    setupFiles: ['test/setup.ts'],
    execArgv: WITHOUT_STORAGE,
    // A busy machine takes its time, and a test that passes loses nothing by it.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 100_000 } },
    restoreMocks: true,
    // scrypt's N. The wallet files of tests hold nothing, so this is low. It can't be 2: a test needs that as a cost
    // that the app refuses.
    env: { KEY_COST: '4' },
    sequence: { sequencer: AlikeTogether },
    projects: [
      // These end the app in the middle of its work: what it began would go on beside the next file.
      { extends: true, test: { name: 'facade', include: FACADE } },
      // What draws has a page to draw on.
      {
        extends: true,
        test: { name: 'screens', include: ['src/**/*.test.tsx'], environment: 'happy-dom', isolate: false },
      },
      {
        extends: true,
        test: {
          name: 'functions',
          include: ['{src,network,scripts}/**/*.test.ts', 'test/*.test.ts'],
          exclude: FACADE,
          isolate: false,
        },
      },
    ],
  },
})
