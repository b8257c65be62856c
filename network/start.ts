// npm start [-- --host 0.0.0.0]: the app with a network of its own, until Ctrl-C.
import { parseArgs } from 'node:util'
import { messageOf } from '#common/errors.ts'
import { buildApp } from './app-build.ts'
import { bringLife } from './life/life.ts'
import { openNetwork } from './open.ts'

const PORT = 4700
const BLOCK_EVERY_MS = 10_000
/** The land has a district for each. */
const EMPTY_BLOCKS = 25_000

function wishes() {
  try {
    return parseArgs({ options: { host: { type: 'string' } } }).values
  } catch (error) {
    console.error(`${messageOf(error)}. There is only --host.`)
    process.exit(1)
  }
}

const { host } = wishes()
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => process.exit(0))

try {
  const app = buildApp()
  const network = await openNetwork({
    app,
    port: PORT,
    host,
    mineEvery: BLOCK_EVERY_MS,
    emptyBlocks: EMPTY_BLOCKS,
  })
  // The first pages are served while people move in.
  const life = bringLife(network)
  await app
  console.log(`
  Quenrix                    ${network.app}
  Faucet, blocks, trouble    ${network.control}

  Ctrl-C ends both.`)
  await life
} catch (error) {
  console.error(error)
  process.exit(1)
}
