// What the people of the long run do, and what happens to them.
import { vi } from 'vitest'
import { listOrdinalsFor, unlistOrdinalsFor } from '#chain/scripts/listings/listing-ordinals.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { codeOf, messageOf } from '#common/errors.ts'
import { inscribe } from '../../../network/assets.ts'
import type { Tx } from '../../../network/ledger/records.ts'
import type { Network } from '../../../network/open.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { stranger } from '../payments/on-chain.ts'
import { hearTakenBack, otherDevice, type Person, reopen } from './people.ts'
import { originAt } from './truth.ts'

const MINUTE = 60_000
const TRIES = 4

/** A payment and what its payer was told of it. */
export interface PaymentNote {
  /** null for another device, whose wallet is not asked later. */
  payer: Person | null
  to: string
  /** No two payments to one address have the same amount. */
  satoshis: number
  told: 'sent' | 'not sent' | 'unsure'
  txid?: string
}

export interface Run {
  network: Network
  /** `next(5)` gives 0 to 4. */
  next: (below: number) => number
  people: readonly [Person, Person]
  payments: PaymentNote[]
  listings: { seller: Person; lock: string }[]
  /** Origins of pieces that somebody melted. */
  melted: Set<string>
}

const pass = (minutes: number) => void vi.setSystemTime(Date.now() + minutes * MINUTE)

const one = <Item>({ next }: Run, list: readonly Item[]): Item | undefined => list[next(list.length)]

const somebody = ({ next, people }: Run): Person => people[next(2) === 0 ? 0 : 1]

const theOther = ({ people }: Run, person: Person): Person => people[person === people[0] ? 1 : 0]

/** An address of one of a person's wallets, sometimes a new one. */
async function addressOf(run: Run, { wallet }: Person): Promise<string> {
  const source = one(run, wallet.sources)
  return (await wallet.receiveAddress(source?.id, { fresh: run.next(3) === 0 })).address
}

const payee = (run: Run, payer: Person): Promise<string> => {
  const who = run.next(4)
  if (who === 0) return addressOf(run, payer)
  return who === 1 ? stranger() : addressOf(run, theOther(run, payer))
}

function noteFor({ next, payments }: Run, payer: Person | null, to: string): PaymentNote {
  const satoshis = 1_000 * (1 + next(20)) + payments.length + 1
  const note: PaymentNote = { payer, to, satoshis, told: 'unsure' }
  payments.push(note)
  return note
}

/** Pays, and sends again as it is when the wallet says that this is safe; the app may be closed in between. */
async function pay(run: Run, payer: Person, mayClose = true): Promise<void> {
  const to = await payee(run, payer)
  const note = noteFor(run, payer, to)
  const from = run.next(3) === 0 ? one(run, payer.wallet.sources)?.id : undefined
  const request = { to, satoshis: note.satoshis, ...(from && { fromSourceIds: [from] }) }
  for (let tries = 0; tries < TRIES; tries++)
    try {
      note.txid = (await payer.wallet.send(request)).txid
      note.told = 'sent'
      return
    } catch (error) {
      if (codeOf(error) !== 'outcome-unknown') {
        note.told = 'not sent'
        return
      }
      if (mayClose && run.next(3) === 0) await reopen(payer)
      if (run.next(2) === 0) await payer.wallet.refresh().catch(() => {})
    }
}

async function payFromElsewhere(run: Run, wallet: MasterWallet): Promise<void> {
  const to = await stranger()
  const note = noteFor(run, null, to)
  try {
    note.txid = (await wallet.send({ to, satoshis: note.satoshis })).txid
  } catch (error) {
    if (codeOf(error) !== 'outcome-unknown') note.told = 'not sent'
  }
}

/** What is older has settled: no miner gives it up. */
const isYoung = ({ takenAt }: Tx): boolean => Date.now() - takenAt < 60 * MINUTE

type Step = (run: Run) => Promise<unknown>

const STEPS: Record<string, Step> = {
  'one pays': (run) => pay(run, somebody(run)),
  'one pays three at once': (run) => {
    const payer = somebody(run)
    return Promise.all([pay(run, payer, false), pay(run, payer, false), pay(run, payer, false)])
  },
  'one pays while the wallet reads the chain': (run) => {
    const payer = somebody(run)
    return Promise.all([payer.wallet.refresh(undefined, undefined, { background: true }), pay(run, payer, false)])
  },
  'one pays many': async (run) => {
    const { wallet } = somebody(run)
    const payees = await Promise.all([stranger(), stranger(), stranger()])
    for (const to of payees) run.payments.push({ payer: null, to, satoshis: 400, told: 'unsure' })
    const lists = payees.map((to) => [{ lockingScript: toHex(run.network.main.lockOf(to)), satoshis: 400 }])
    await wallet.payMany(lists)
  },
  'one empties a wallet': async (run) => {
    const { wallet } = somebody(run)
    const from = one(run, wallet.sources)?.id ?? ''
    await wallet.send({ to: await stranger(), sweep: true, fromSourceIds: [from] })
  },
  'one is paid': async (run) =>
    void run.network.main.pay(await addressOf(run, somebody(run)), 1_000 * (5 + run.next(100))),
  'one is given a piece': async (run) => void inscribe(run.network.main, await addressOf(run, somebody(run))),
  'one inscribes': async (run) => {
    const { wallet } = somebody(run)
    const map = { collectionId: 'mine', name: `No. ${run.next(1_000)}`, app: 'quenrix', type: 'ord' }
    await wallet.inscribe({ bytes: utf8(map.name), contentType: 'text/plain', map })
  },
  'a piece moves': async (run) => {
    const owner = somebody(run)
    const piece = one(run, owner.wallet.ordinals)
    if (piece) await owner.wallet.sendAsset(piece.outpoint, await payee(run, owner))
  },
  'pieces are listed': async (run) => {
    const seller = somebody(run)
    const pieces = seller.wallet.ordinals.slice(0, 1 + run.next(2))
    const priced = pieces.map(({ outpoint }) => ({ outpoint, priceSats: 1_000 * (1 + run.next(5)) }))
    const result = priced.length > 0 && (await listOrdinalsFor(seller.wallet, priced))
    if (result) run.listings.push(...result.listed.map(({ lock }) => ({ seller, lock })))
  },
  'pieces are bought': async (run) => {
    const buyer = somebody(run)
    const offers = run.listings.filter(({ seller }) => seller !== buyer).map(({ lock: outpoint }) => ({ outpoint }))
    if (offers.length > 0) await buyer.wallet.buyListings(offers.slice(-1 - run.next(2)))
  },
  'a piece is taken back': async (run) => {
    const listing = one(run, run.listings)
    if (listing) await unlistOrdinalsFor(listing.seller.wallet, [listing.lock])
  },
  'a piece is melted': async (run) => {
    const { wallet } = somebody(run)
    const piece = one(run, wallet.ordinals)
    if (!piece || run.next(3) > 0) return
    // The ledger may have lost it; then the wallet hands it over anew.
    run.melted.add(originAt(run.network, piece.outpoint) ?? piece.origin ?? piece.outpoint)
    await wallet.burnOutpoints([piece.outpoint])
  },
  'one looks': (run) => {
    const options = [{}, { background: true }, { full: true, coins: 'moved' as const }]
    return somebody(run).wallet.refresh(undefined, undefined, one(run, options))
  },
  'the wallet looks after its payments': (run) => somebody(run).wallet.checkOurPays(),
  'the app is closed and opened': (run) => reopen(somebody(run)),
  'blocks are taken back while the app is closed': (run) =>
    reopen(somebody(run), () => run.network.main.reorganise(1 + run.next(2))),
  'another device pays from the same coins': async (run) => {
    const person = somebody(run)
    const other = await otherDevice(person)
    await payFromElsewhere(run, other)
    other.close()
  },
  'another branch takes a double spend while the app is closed': async (run) => {
    const person = somebody(run)
    const other = await otherDevice(person)
    const to = await stranger()
    const note = noteFor(run, null, to)
    const outputs = [{ lockingScript: toHex(run.network.main.lockOf(to)), satoshis: note.satoshis }]
    const rival = await other.prepareToScripts(outputs).catch(() => null)
    other.close()
    await pay(run, person)
    if (run.next(2) === 0) run.network.main.mine()
    if (run.next(2) === 0) {
      // The wallet may have seen the chain take its payment.
      pass(5)
      await person.wallet.checkOurPays()
    }
    // What a deeper block has spent stays spent.
    const canWin = rival?.tx.inputs.every(({ sourceTXID = '', sourceOutputIndex }) => {
      const output = run.network.main.tx(sourceTXID)?.outputs[sourceOutputIndex]
      const spender = output?.spentBy?.tx
      return output && (!spender || (isYoung(spender) && (!spender.block || spender.block === run.network.main.tip)))
    })
    await reopen(person, () => run.network.main.reorganise(1, rival && canWin ? [rival.tx.toHex()] : []))
  },
  'no miner keeps a payment': async (run) =>
    run.network.main.drop(one(run, run.network.main.waiting.filter(isYoung))?.txid ?? ''),
  'the app stays closed for a day': (run) => reopen(somebody(run), () => pass(run.next(30) * 60)),
  'a block comes': async ({ network }) => void network.main.mine(),
  'time passes': async ({ next }) => pass(next(12)),
}

/** What a wallet refuses, or cannot do while a service is away: the ledger says later what came of it. */
function allowRefusal(error: unknown): void {
  if (codeOf(error) === null && messageOf(error) !== 'fetch failed') throw error
}

/** One random step. */
export async function takeStep(run: Run): Promise<void> {
  const name = one(run, Object.keys(STEPS)) ?? ''
  await STEPS[name]?.(run).catch(allowRefusal)
  for (const person of run.people) hearTakenBack(person)
}
