// Which numbers and deeds are real, and their pictures. The real coin of a number is the one at the address that holds
// the number in `world.numbers`.
import type { Output } from '../../../ledger/records.ts'
import { SAMPLE_PIECES } from '../../../sample-pieces.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { carried } from '../../ordinals/carried.ts'
import { originOf } from '../../ordinals/origins.ts'
import { outpointOf } from '../../ordinals/rows.ts'
import { deedsOf } from '../land.ts'

/**
 * Decides whether coins and deeds are what they claim to be, and draws their pictures. For a
 * number, the claim is read from the labels of the coin's origin and held against the holder in
 * `world.numbers`. For a deed, the origin of the card is held against the card recorded for the
 * parcel. Verdicts set in `world.reader.verdicts` go before the computed ones for pieces, but do
 * not touch those for coins.
 */
const MOST_COINS = 30
const MOST_PIECES = 50
const outputAt = ({ main }: World, outpoint: string): Output | undefined => {
  // Takes both ways of writing an outpoint: "AB.1" and "ab_1" both mean output 1 of "ab".
  const [txid = '', vout] = outpoint.toLowerCase().split(/[._]/)
  return main.tx(txid)?.outputs[Number(vout)]
}

/** The user number that a piece says it is. */
export function claimedNumber(output: Output): number | null {
  const origin = originOf(output)
  const map = (origin && carried(origin).map) ?? {}
  // A name that ends in "User Number 42" claims 42, whatever its `p` says. Without such a name,
  // only a "morvik-handle" claims a number, taken from its `number` label.
  const named = /User Number (\d+)$/i.exec(String(map.name ?? ''))?.[1]
  return named || map.p === 'morvik-handle' ? Number(named ?? map.number) : null
}

const holderOf = ({ numbers }: World, number: number): string | null =>
  [...numbers].find(([, held]) => held.includes(number))?.[0] ?? null

/** Whether it is the number that it claims to be. */
export function numberVerdict(world: World, output: Output) {
  const number = claimedNumber(output)
  if (number === null) return { verdict: 'not-a-number' }
  // Comes before the look at the holder, so an old coin stays old even at the address that holds
  // its number.
  if (world.reader.oldCoins.has(outpointOf(output))) return { verdict: 'old', number }
  const realHolder = holderOf(world, number)
  // A number that nobody holds counts as real. If address A holds 7, a coin of 7 at address B is a
  // duplicate, and the answer names A.
  const isReal = realHolder === null || realHolder === carried(output).owner
  return isReal ? { verdict: 'real', number } : { verdict: 'duplicate', number, realHolder }
}

function pieceVerdict(world: World, outpoint: string, parcel: unknown) {
  const output = outputAt(world, outpoint)
  const deed = deedsOf(world).get(String(parcel))
  if (!deed) return { verdict: 'orphan', why: 'Nobody founded that parcel.' }
  // Compares the objects themselves, not their outpoints, so `deedsOf` and `originOf` have to hand
  // out the same output object. A piece whose output is not found ends as a duplicate.
  const isCard = output && originOf(output) === deed.card
  return isCard ? { verdict: 'real' } : { verdict: 'duplicate', why: 'Another card is the deed.' }
}

/**
 * The text goes into the SVG unescaped, so callers may pass only text without markup; here that is
 * "#" with digits, or a star.
 */
const face = (text: string, ground: string): Response =>
  new Response(
    `<svg xmlns="http://www.w3.org/2000/svg" width="520" height="520" viewBox="0 0 100 100"><path fill="${ground}" d="M0 0h100v100H0z"/>
<circle cx="50" cy="50" r="42" fill="#e2b04a"/><circle cx="50" cy="50" r="37" fill="none" stroke="#8a5c14" stroke-width="1.5" stroke-dasharray="2 2"/>
<text x="50" y="58" text-anchor="middle" font-family="sans-serif" font-weight="700" font-size="22" fill="#6b4408">${text}</text></svg>`,
    { headers: { 'content-type': 'image/svg+xml', 'cross-origin-resource-policy': 'cross-origin' } },
  )

const MODEL = SAMPLE_PIECES.find(({ contentType }) => contentType.startsWith('model/'))

export const verdictRoutes = (world: World): Routes => ({
  'GET /api/coins/verdicts': ({ query }) => {
    const asked = (query.get('outpoints') ?? '').split(',').filter(Boolean)
    if (asked.length > MOST_COINS) throw new Refused(400, { error: `Ask for ${MOST_COINS} coins at most.` })
    const verdicts = asked.flatMap((outpoint) => {
      const output = outputAt(world, outpoint)
      // Coins that the ledger does not know are missing from the answer instead of getting a
      // verdict.
      return output ? [[outpoint, numberVerdict(world, output)]] : []
    })
    return { verdicts: Object.fromEntries(verdicts) }
  },
  'POST /api/pieces/verdicts': async (call) => {
    const { items } = await recordIn(call)
    const asked = Array.isArray(items) ? items : []
    if (asked.length > MOST_PIECES) throw new Refused(400, { error: `Ask for ${MOST_PIECES} pieces at most.` })
    // Pieces that are neither preset nor deeds are called real without a look at the chain.
    const verdicts = asked.map(({ outpoint, p, parcel }) => [
      outpoint,
      world.reader.verdicts.get(outpoint) ??
        (p === 'morvik-deed' ? pieceVerdict(world, String(outpoint), parcel) : { verdict: 'real' }),
    ])
    return { verdicts: Object.fromEntries(verdicts) }
  },
  'GET /api/coin/:file': ({ part }) => {
    // "42.png" gives the number "42" and the kind "png". Anything else gives an empty list, so
    // `number` is undefined and the answer is 404. "0.png" passes, because "0" is a text that
    // isn't empty.
    const [, number, kind] = /^(\d+)\.(png|glb)$/.exec(part('file')) ?? []
    if (!number) throw new Refused(404, { error: 'No such coin.' })
    if (kind === 'png') return face(`#${number}`, '#c8912f')
    // The model is the same for all numbers.
    return new Response(String(MODEL?.body), {
      headers: { 'content-type': 'model/gltf+json', 'cross-origin-resource-policy': 'cross-origin' },
    })
  },
  'GET /api/world/badge/:outpoint': () => face('★', '#2b1b4f'),
})
