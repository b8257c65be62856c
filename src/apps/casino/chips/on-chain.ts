// The copy of chips, open slips, tickets and toys that the network keeps, sealed so that only the player's own wallet
// can open it.
import { toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { jsonOf, pick } from '#common/json.ts'
import { as, listOf, MISFIT, number, or, readAs, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'
import { type CasinoSlips, Slips } from './slips.ts'
import { cleanArcadeRecord, type Prizes } from './tickets.ts'

const PATH = '/api/casino/self'

/** What an identity holds, as if its tables were closed now. */
export interface ChipSnapshot {
  /** Tenths of a dollar. */
  readonly chips: number
  /** Dollars. */
  readonly bought: number
  /**
   * Payments and orders whose chips are included here. If a wallet file also brings back the note of such a payment,
   * this list keeps the app from giving the chips again.
   */
  readonly credited: readonly string[]
  readonly slips: CasinoSlips
  /** Missing if the device keeps no tickets. */
  readonly tickets?: number
  readonly prizes?: Prizes
}

const positive = as(number, (value) => (value >= 0 ? value : MISFIT))
const Held = record({
  chips: as(positive, Math.floor),
  bought: or(positive, 0),
  credited: listOf(text),
  slips: or(Slips, { bets: [], tickets: [] }),
})

/**
 * Reads a copy that comes from the network or from the device, without its damaged parts. Null if it does not say how
 * many chips there are.
 */
export function snapshotIn(value: unknown): ChipSnapshot | null {
  const held = readAs(Held, value)
  const hasTickets = readAs(positive, pick(value, 'tickets')) !== null
  return held && { ...held, ...(hasTickets ? cleanArcadeRecord(value) : {}) }
}

const Sealed = record({ sealed: listOf(record({ box: text, t: or(number, 0) })) })

/** The id under which the network keeps the active identity's copies. It is the same on all of the player's devices. */
const selfRecordId = async (): Promise<string> =>
  toHex(sha256(utf8(`quenrix casino ${await window.quenrix.wallet.varnokSelfId()}`))).slice(0, 40)

/** The answer's JSON. Throws if the network refused, or sent something else, such as an error page. */
async function answerOf(answer: Response): Promise<unknown> {
  const value: unknown = await jsonOf(answer).catch(() => null)
  if (answer.ok && value !== null) return value
  const said = pick(value, 'error')
  throw new Failure('busy', typeof said === 'string' ? said : `the network answered ${answer.status}`)
}

/** Throws if the network does not take the copy, or if the wallet has switched to another identity in the meantime. */
export async function keepChipsOnChain(identity: string, snapshot: ChipSnapshot): Promise<void> {
  const { wallet } = window.quenrix
  const id = await selfRecordId()
  const t = unixNow()
  const { box } = await wallet.varnokSelf(JSON.stringify({ v: 'casino', ...snapshot, t }))
  const note = await wallet.signRecord({ p: 'quenrix-casino-self', id, t })
  await mustBe(identity)
  const headers = { 'content-type': 'application/json' }
  await answerOf(await readerFetch(PATH, { method: 'POST', headers, body: JSON.stringify({ id, box, note }) }))
}

async function mustBe(identity: string): Promise<void> {
  const { address } = await window.quenrix.wallet.identityAddress()
  if (address !== identity) throw new Failure('invalid', 'You switched to another wallet.')
}

/**
 * Returns the newest copy that opens. If it has no tickets and toys, they come from the newest copy that has them. Null
 * if no copy opens.
 */
export async function readChipsFromChain(identity: string): Promise<ChipSnapshot | null> {
  const { sealed } = await askReader(`${PATH}/${await selfRecordId()}`, Sealed, { cache: 'no-store' })
  let found: ChipSnapshot | null = null
  for (const { box } of sealed.sort((a, b) => b.t - a.t)) {
    const opened = await open(box)
    const copy = pick(opened, 'v') === 'casino' ? snapshotIn(opened) : null
    if (!copy) continue
    const { tickets, prizes } = copy
    found = { ...(found ?? copy), tickets, prizes }
    if (tickets !== undefined) break
  }
  await mustBe(identity)
  return found
}

/** Returns null if the box can't be opened, for example because another wallet has sealed it. */
async function open(box: string): Promise<unknown> {
  try {
    return JSON.parse(await window.quenrix.wallet.varnokSelfOpen(box))
  } catch {
    return null
  }
}
