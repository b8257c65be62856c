// npm start [-- --host 0.0.0.0]: the app with a network of its own, until Ctrl-C.
import { parseArgs } from 'node:util'
import { buildApp } from './app-build.ts'
import { openNetwork } from './open.ts'
import { enliven } from './services/reader/apps/worlds/worlds.ts'

const PORT = 4700
const BLOCK_EVERY_MS = 10_000

const { values } = parseArgs({ options: { host: { type: 'string' } } })

try {
  const app = await buildApp()
  const network = await openNetwork({ app, port: PORT, host: values.host, mineEvery: BLOCK_EVERY_MS })
  enliven(network.apps.worlds)
  console.log(`
  Quenrix                    ${network.app}
  Faucet, blocks, trouble    ${network.control}

  Ctrl-C ends both.`)
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.once(signal, () => {
      network.close().then(() => process.exit(0))
    })
} catch (error) {
  console.error(error)
  process.exit(1)
}
