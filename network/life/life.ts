// What the network's own people have done and go on doing, so that nobody starts in an empty place. `npm start` brings
// them in.
import { every } from '#common/clock.ts'
import type { Network } from '../open.ts'
import { enliven } from '../services/reader/apps/worlds/worlds.ts'
import { hangWorks } from './galleries.ts'
import { openHarbourCats } from './harbour-cats.ts'
import { paintTheCanvas } from './painters.ts'
import { passersBy } from './passers-by.ts'
import { startTheRace } from './racers.ts'
import { settle } from './settlers.ts'
import { setUpStalls } from './stalls.ts'
import { holdTalk } from './talk.ts'
import { enlivenChat } from './talkers.ts'
import { fillTheSquare } from './town.ts'
import { bringTraders } from './traders.ts'
import { showVideos } from './video-makers.ts'

const HAPPENS_EVERY_MS = 15_000

export async function bringLife(network: Network): Promise<void> {
  enliven(network.apps.worlds)
  // The traders work alongside the others, since they mostly wait for their payments.
  const trading = bringTraders(network)
  await fillTheSquare(network)
  holdTalk(network)
  // From here on, somebody answers in the chat.
  await enlivenChat(network)
  await openHarbourCats(network)
  await setUpStalls(network)
  await showVideos(network)
  await hangWorks(network)
  await paintTheCanvas(network)
  startTheRace(network)
  // The settlers' cities take longest.
  await settle(network)
  await trading
  const life = passersBy(network)
  every(HAPPENS_EVERY_MS, () => void life.next())
}
