// What the network's own people have put on chain over the years, so that the endless halls have more to show than
// three works.
import { readdir, readFile } from 'node:fs/promises'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { unixNow } from '#common/clock.ts'
import { ZORTA_APP_ID } from '#ui/icons/districts.ts'
import { inscribe } from '../assets.ts'
import { neighbourKey, writeRecord } from '../neighbours.ts'
import type { World } from '../world.ts'

const LANDS = new URL('../../public/land/', import.meta.url)
/**
 * In seconds, like the time from unixNow from which it is subtracted.
 */
const DAY = 86_400

const WORDS: Readonly<Record<string, readonly string[]>> = {
  Oda: [
    'The piano has one key that only sounds in winter. I have written for it.',
    'Two hundred steps to the pier. Two hundred and four with groceries.',
    'I asked the tide table for advice. It said: later.',
    'Practised in the dark. Found three new mistakes and a tune.',
    'Whoever whistles under my window at six: you are flat, and I am grateful.',
  ],
  Emil: [
    'The bees have moved into the letter box. Please write short letters.',
    'Thirty-eight jars, and one that I will not sell.',
    'A swarm is eleven thousand opinions and one direction.',
    'I labelled the honey by the weather. Nobody buys Tuesday.',
    'The smoke is for me. The bees do not mind either way.',
  ],
  Ines: [
    'Opened the kiln too early again. It sounded like applause.',
    'A bowl is a hole that somebody took care of.',
    'Glaze number 61: like the sea, if the sea had been thinking.',
    'The market was empty but for one man who bought a spoon and told me about his brother.',
    'I do not sign the cups. The thumb is in the clay.',
  ],
  Kofi: [
    'Low tide. The harbour shows its pockets.',
    'Twelve kilometres of rope, and I need the piece that is in the other shed.',
    'The heron stands where the ferry will be. It knows the timetable.',
    'Painted the boat the colour it had when I was nine.',
    'Fog until noon. We steered by the bakery.',
  ],
  Wanja: [
    'The old map is right about the ridge and wrong about everything else.',
    'Snow to the second step. The third is still optimistic.',
    'Four hours up, and somebody has left a chair there. I sat.',
    'A stone for each person who was here. I moved one, by mistake, and said sorry.',
    'The dog found the path. I found the dog. We are even.',
  ],
  Juno: [
    'I waited for the light, and the light waited for me to look away.',
    'Every district has a block that nobody talks about. Mine has frogs.',
    'A good walk ends where the shoes say so.',
    'There is a bench at height 41,209. It faces the wrong way. It is perfect.',
    'Somebody planted a lamp at the edge of the map.',
  ],
}

const titleOf = (file: string): string => {
  // Turns dune-sea.jpg into "Dune sea": only the first letter of the whole title is raised.
  const words = file.replace('.jpg', '').replaceAll('-', ' ')
  return words.charAt(0).toUpperCase() + words.slice(1)
}

/** Hangs landscapes and the neighbours' words. Two of the pictures also serve as the house's own ads. */
export async function hangWorks(world: World): Promise<void> {
  // Collects what inscribe returns, in the order of hanging, because the ads below take the first
  // two.
  const hung: string[] = []
  // Anything else in the folder is left out. The order is the one in which readdir lists the
  // files, and it decides who hangs which.
  const files = (await readdir(LANDS)).filter((file) => file.endsWith('.jpg'))
  const names = Object.keys(WORDS)
  for (const [at, name] of names.entries()) {
    // Deals the files out in turn. With six names, the first gets files 0, 6 and 12, the second 1,
    // 7 and 13, so nobody has more than one picture more than another.
    const mine = files.filter((_, file) => file % names.length === at)
    // The files of one neighbour are read at the same time but inscribed one by one, in the order
    // of mine, since Promise.all keeps it.
    const pictures = mine.map(async (file) => ({
      contentType: 'image/jpeg',
      body: await readFile(new URL(file, LANDS)),
      map: { app: 'morvik', type: 'ord', p: 'skorvy-library', name: titleOf(file), tags: 'land' },
    }))
    // Each picture gets a transaction of its own, by which works are told apart.
    for (const picture of await Promise.all(pictures))
      hung.push(inscribe(world.main, addressOf(publicKeyOf(neighbourKey(name))), picture))
    // Gives every line a slot of its own, nine days apart. The first lines of all six neighbours
    // fill the first six slots: Oda's is 9 days old, Emil's 18, Juno's 54. Oda's second follows at
    // 63, and Juno's fifth is the oldest at 270. So the first line in each list is the newest.
    for (const [day, b] of (WORDS[name] ?? []).entries())
      await writeRecord(world, neighbourKey(name), {
        p: 'morvik-post',
        app: 'morvik',
        b,
        t: unixNow() - (names.length * day + at + 1) * 9 * DAY,
      })
  }
  // With seven files or more, both come from the first neighbour, whose pictures are all hung
  // before the second's.
  const [walk = '', view = ''] = hung
  // Needs the ids of the finished inscriptions, so it cannot move above the loop.
  world.apps.ravid.houseAds.push(
    { id: 'walk', image: `ord:${walk}`, url: 'https://velmora.example/walks', alt: 'Walk the districts' },
    { id: 'view', image: `/api/content/${view}`, alt: 'A view from every block' },
  )
  world.apps.ravid.outsideApps.set(ZORTA_APP_ID, 48_210)
  world.apps.ravid.outside.set('twetch', 1_906)
  // Stays at the end, after the last inscription and post.
  world.main.mine()
}
