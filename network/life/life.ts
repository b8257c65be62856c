// What people of the network's own have done and go on doing, so that nobody begins in an empty place. `npm start` brings them.
import { every } from '#common/clock.ts'
import type { Network } from '../open.ts'
import { remark, writeSomething } from '../services/reader/apps/ravid.ts'
import { enliven } from '../services/reader/apps/worlds/worlds.ts'
import { hangWorks } from './galleries.ts'
import { openHarbourCats } from './harbour-cats.ts'
import { paintTheCanvas } from './painters.ts'
import { startTheRace } from './racers.ts'
import { settle } from './settlers.ts'
import { setUpStalls } from './stalls.ts'
import { enlivenChat } from './talkers.ts'
import { fillTheSquare } from './town.ts'
import { bringTraders } from './traders.ts'
import { showVideos } from './video-makers.ts'

const WRITES_EVERY_MS = 9_000
const REMARKS_EVERY_MS = 40_000

export async function bringLife(network: Network): Promise<void> {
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
}
