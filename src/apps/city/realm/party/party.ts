// Party mode, in which deeds are at stake: whether the network has it open, and who can switch it.
import { unixNow } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { flag, listOf, number, or, orNull, type Read, record, text, words } from '#common/shape.ts'
import { answersFor } from '#games/nations/answers-for.ts'
import { sendSameRecord } from '#people/reader/same-record.ts'
import { postSponsored } from '#people/reader/sponsor.ts'
import { askReader } from '#reader/answer.ts'

const KEPT_MS = 60_000

const Party = record({
  open: or(flag, false),
  why: orNull(words),
  /**
   * The network's own public key, and that of its referee. A lock opens with two of three keys: these and the holder's.
   */
  house: orNull(text),
  referee: orNull(text),
})
export type PartyConfig = Read<typeof Party>

const UNREAD: PartyConfig = {
  open: false,
  why: 'Party mode could not be read just now.',
  house: null,
  referee: null,
}

const party = answersFor(KEPT_MS, () => askReader('/api/vivevizu/party', Party, { cache: 'no-cache' }))

/**
 * Reads whether party mode is open. An answer from the last minute is used again, unless `force` is set. Never fails.
 */
export const fetchParty = (force = false): Promise<PartyConfig> => party.get('', force).catch(() => UNREAD)

/**
 * `sendSameRecord` remembers the record by this object, so that pressing again after a lost answer doesn't write it
 * twice.
 */
const switching = {}

/** Opens or ends party mode for every nation, which only the holder of seat 1 can do. Returns the txid. */
export async function setPartyOpen(open: boolean): Promise<string> {
  const txid = await sendSameRecord(switching, open, async () => {
    const fixed = { p: 'morvik-assert', type: 'vivevizu-party', app: 'vivevizu' }
    const signed = await window.quenrix.wallet.signRecord({ ...fixed, payload: { open }, t: unixNow() })
    return () => postSponsored('post', signed)
  })
  party.forget('')
  // Nations that chose party mode are in another mode now, so read them again.
  announce('vivevizu:nations')
  return txid
}

const Seats = record({ seats: listOf(record({ seat: number, holder: text })) })

export async function isPartySeatHolder(address: string): Promise<boolean> {
  if (!address) return false
  const { seats } = await askReader('/api/arbiters', Seats, { cache: 'no-cache' }).catch(() => ({ seats: [] }))
  return seats.some(({ seat, holder }) => seat === 1 && holder === address)
}
