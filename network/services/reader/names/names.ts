// Names like sam.vyk, and handles like $sam.
import { unixNow } from '#common/clock.ts'
import { hashOfAddress } from '../../../ledger/address.ts'
import { Refused, type Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { originOf, placeNow } from '../../ordinals/origins.ts'
import { outpointOf, unspentAt } from '../../ordinals/rows.ts'
import { HOUSE_ADDRESS } from '../house.ts'
import { people } from '../people/directory.ts'
import { type GenuineRecord, genuineRecords, whenOf } from '../records/index.ts'
import { isFree } from '../records/writing.ts'

const YEAR_SECONDS = 365 * 24 * 3600

/** Whoever registered a name first says where it points. */
export function nameAt({ main }: World, name: string) {
  // Compares letter for letter, so the resolve route lowercases the name before it calls this.
  const records = genuineRecords(main, 'morvik-domain').filter(({ record }) => record.name === name)
  const [first] = records
  if (!first) return { registered: false, target: '' }
  const newest = records.findLast(({ author }) => author === first.author)
  // A retarget counts only from the first registrant. It wins over the target in their newest
  // registration, even if that registration is later.
  const pointed = genuineRecords(main, 'morvik-retarget').findLast(
    ({ author, record }) => author === first.author && record.name === name,
  )
  // The card is output 0 of the inscription's transaction. If the ledger has no such transaction,
  // the answer leaves out the outpoint.
  const card = main.tx(String(first.record.inscription))?.outputs[0]
  return {
    registered: true,
    target: String(pointed?.record.target ?? newest?.record.target ?? ''),
    ...(card && { outpoint: outpointOf(placeNow(card)) }),
  }
}

/** What a year of a name costs somebody, and who gets it. */
function priceFor(world: World, address: string) {
  // The price is given even to somebody for whom names are free, so callers must look at both
  // fields. A kind without a price counts as 0.
  return {
    free: isFree(world, address),
    priceSats: world.reader.prices.get('morvik-domain') ?? 0,
    ...housePayees(world),
  }
}

/** Who gets what people pay to the network. */
export function housePayees({ numbers }: World) {
  // The holders of user numbers 1 and 2 get a part. It is null while nobody holds the number.
  const holderOf = (number: number) => [...numbers].find(([, held]) => held.includes(number))?.[0] ?? null
  return { payTo: HOUSE_ADDRESS, network: { one: holderOf(1), two: holderOf(2), house: HOUSE_ADDRESS } }
}

/** The names of an address: those it registered, until their card moved on, and those whose card it holds. */
function namesOf(world: World, address: string) {
  const { main } = world
  // Gathers the origins of what the address holds, not the present outpoints, because a
  // registration names its card by the transaction where it began. An output without an origin
  // adds an empty text, which matches no card.
  const held = new Set(
    unspentAt(address, { ledger: main, until: Number.POSITIVE_INFINITY }).map((output) => {
      const origin = originOf(output)
      return origin ? outpointOf(origin) : ''
    }),
  )
  // Keeps the first registration of each name and passes over later ones.
  const first = new Map<string, GenuineRecord>()
  for (const entry of genuineRecords(main, 'morvik-domain')) {
    const name = String(entry.record.name)
    if (!first.has(name)) first.set(name, entry)
  }
  return [...first].flatMap(([name, { txid, author, record }]) => {
    const card = main.tx(String(record.inscription))?.outputs[0]
    // The address holds the card, or it registered the name and the card has not been spent. A
    // registrant whose card is not in the ledger keeps the name too.
    const isTheirs = held.has(`${record.inscription}_0`) || (author === address && !card?.spentBy)
    // One year for the registration and one for each renewal. Two renewals make 3 years, so the
    // name expires 1095 days after it was first seen.
    const years =
      1 + genuineRecords(main, 'morvik-renew').filter(({ record: { name: renewed } }) => renewed === name).length
    const tx = main.tx(txid)
    const since = tx ? whenOf(tx).seen : unixNow()
    return isTheirs ? [{ name, target: nameAt(world, name).target, expires: since + years * YEAR_SECONDS }] : []
  })
}

/**
 * Tries an address, then #12, then a handle with or without its $. A # number that nobody holds
 * gives undefined and is not tried as a handle.
 */
function addressMeant({ main, numbers }: World, text: string): string | undefined {
  if (hashOfAddress(text, 'main')) return text
  const [, number] = /^#(\d+)$/.exec(text) ?? []
  if (number) return [...numbers].find(([, held]) => held.includes(Number(number)))?.[0]
  const name = text.replace(/^\$/, '').toLowerCase()
  // If several people claimed a handle, the newest claim wins. Capitals do not matter.
  return genuineRecords(main, 'morvik-name').findLast(({ record }) => String(record.name).toLowerCase() === name)
    ?.author
}

export const nameRoutes = (world: World): Routes => ({
  'GET /api/name/resolve/:name': ({ part, query }) => {
    const address = query.get('for')
    // The price is added only when the query says for whom.
    return { ...nameAt(world, part('name').toLowerCase()), ...(address && priceFor(world, address)) }
  },
  /** Whom a typed receiver means: an address, a $handle or a #number. */
  'GET /api/resolve/:text': ({ part }) => {
    const address = addressMeant(world, part('text'))
    if (!address) throw new Refused(404, { error: `Nobody is called ${part('text')}.` })
    // A valid address that the reader does not know still resolves, with null in the other fields.
    // The display falls back from name to $handle to #number.
    const { number = null, name = null, handle = null } = people(world).get(address) ?? {}
    return { address, number, name, handle, display: name ?? (handle && `$${handle}`) ?? (number && `#${number}`) }
  },
  'GET /api/names/owned/:address': ({ part }) => ({ names: namesOf(world, part('address')) }),
  'GET /api/names/for/:address': ({ part }) => {
    const mine = genuineRecords(world.main, 'morvik-name').findLast(({ author }) => author === part('address'))
    return { name: mine?.record.name ?? null }
  },
})
