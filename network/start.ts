// npm start [-- --host 0.0.0.0]: the app with a network of its own, until Ctrl-C.
import { parseArgs } from 'node:util'
import { every } from '#common/clock.ts'
import { buildApp } from './app-build.ts'
import { openNetwork } from './open.ts'
import { showVideos } from './services/reader/apps/feed/video-makers.ts'
import { hangWorks } from './services/reader/apps/galleries.ts'
import { openHarbourCats } from './services/reader/apps/harbour-cats.ts'
import { settle } from './services/reader/apps/land/settle.ts'
import { setUpStalls } from './services/reader/apps/market/stalls.ts'
import { paintTheCanvas } from './services/reader/apps/painters.ts'
import { startTheRace } from './services/reader/apps/racers.ts'
import { remark, writeSomething } from './services/reader/apps/ravid.ts'
import { fillTheSquare } from './services/reader/apps/town.ts'
import { enliven } from './services/reader/apps/worlds/worlds.ts'
import { enlivenChat } from './services/reader/chat/talkers.ts'
import { bringTraders } from './services/reader/coins/traders.ts'

const PORT = 4700
const BLOCK_EVERY_MS = 10_000
const WRITES_EVERY_MS = 9_000
const REMARKS_EVERY_MS = 40_000
/** The land has a district for each. */
const EMPTY_BLOCKS = 25_000

const { values } = parseArgs({ options: { host: { type: 'string' } } })

try {
  const app = await buildApp()
  const network = await openNetwork({
    ...{ app, port: PORT, host: values.host },
    mineEvery: BLOCK_EVERY_MS,
    emptyBlocks: EMPTY_BLOCKS,
  })
  enliven(network.apps.worlds)
  await enlivenChat(network)
  await settle(network)
  await fillTheSquare(network)
  await openHarbourCats(network)
  await setUpStalls(network)
  await showVideos(network)
  await hangWorks(network)
  await paintTheCanvas(network)
  startTheRace(network)
  await bringTraders(network)
  every(WRITES_EVERY_MS, () => void writeSomething(network))
  every(REMARKS_EVERY_MS, () => void remark(network))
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
