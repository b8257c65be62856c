// The casino's cage: the pot that its chips are paid into, and the sealed copies of what players hold.
import { LockingScript, Transaction, UnlockingScript } from '@bsv/sdk'
import { verifyHash } from '#chain/keys/curve.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { inputPreimage, SCOPE } from '#chain/scripts/sign-input.ts'
import { txidOf } from '#chain/tx/read.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { hash256 } from '#common/hashes.ts'
import type { Output } from '../../../ledger/records.ts'
import { Refused, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { signerOf } from '../signed.ts'
import type { AppService } from './apps.ts'

/** The two wallets that open the pot together. Everybody may know their words, because its coins are worth nothing. */
export const POT_SEATS = [
  {
    phrase: 'legal winner thank year wave sausage worth useful legal winner thank yellow',
    address: '1ExGR8zRmCQmPZP9hahWFjCbaSFDSsWKcV',
    key: '03f5cd2cc0826709b122255198bd10ec265ece9605c20dc5c227b3db8afb20d6c9',
  },
  {
    phrase: 'letter advice cage absurd amount doctor acoustic avoid letter advice cage above',
    address: '1BopUn5dbEzEHLM5ucp5PSLEbZUUeYt5ER',
    key: '0377de54e177f78ac455b4bdb265e4fbc0efc8b75adede14b48b4298304267b1d0',
  },
] as const

/**
 * The text is 18 bytes long, which is the 12 in hex that LOCK opens with. A text of another length
 * needs another length byte there, and any change to it gives a new lock, so that coins paid to
 * the old one no longer count as the pot's.
 */
const POT = toHex(utf8('quenrix casino pot'))
/**
 * The script pushes the text and drops it again, then asks for two signatures out of two: 52 is
 * OP_2, 21 pushes a key of 33 bytes, and ae is OP_CHECKMULTISIG. The keys stand in the order of
 * POT_SEATS, and send has to lay out the signatures in that same order.
 */
const LOCK = `12${POT}755221${POT_SEATS[0].key}21${POT_SEATS[1].key}52ae`
/** How many sealed copies to keep for each wallet: an older one may hold tickets that the newest lacks. */
const BOXES = 20

/**
 * What the app sees of a release. `hashes` has one entry for each of `inputs`, in the same order,
 * and a seat signs them all; `signed` holds the seats that have done so, as positions in
 * POT_SEATS.
 */
interface Plan {
  id: string
  unsigned: string
  inputs: { outpoint: string; sats: number }[]
  hashes: string[]
  signed: number[]
  pay: number
  fee: number
  outputs: { sats: number }[]
}

/**
 * A payment counts for the pot only once its txid is in `told`, since the coins are looked up from
 * there and not by searching the chain.
 */
interface CasinoDesk {
  /** Changes what the app is told about the pot, to play a network that lies. */
  lie: ((status: Record<string, unknown> & { plan: Plan | null }) => object) | null
  /** The txids of the payments that the app reported. */
  readonly told: Set<string>
  /** Sealed copies by their id. */
  readonly copies: Map<string, { pub: string; boxes: { box: string; t: number }[] }>
}

/**
 * The plan with what stays on the house's side: the coins it spends, and the signatures by seat,
 * each list in the order of the inputs.
 */
interface Release extends Plan {
  coins: readonly Output[]
  sigs: Map<number, string[]>
}

/**
 * The first half takes the odd satoshi, so that nothing is lost: 5 becomes 3 and 2.
 */
const halvesOf = (sats: number) => [sats - Math.floor(sats / 2), Math.floor(sats / 2)]

/** One transaction that takes everything out of the pot, half to each seat. */
function releaseOf(coins: readonly Output[]): Release | null {
  const held = coins.reduce((sum, { satoshis }) => sum + satoshis, 0)
  // The fee grows with the number of coins: one costs ceil(268 / 2) = 134 satoshis, three cost
  // ceil(648 / 2) = 324.
  const fee = Math.ceil((10 + 190 * coins.length + 68) / 2)
  const pay = held - fee
  // Each seat must get at least one satoshi. A single coin of 135 leaves 1 after the fee and makes
  // no release; one of 136 leaves 2.
  if (coins.length === 0 || pay < 2) return null
  const outputs = halvesOf(pay).map((satoshis, seat) => {
    const { address } = POT_SEATS[seat] as (typeof POT_SEATS)[number]
    return { address, satoshis }
  })
  // The signatures cover this transaction, so its coins, their order and the outputs must stay as
  // they are once a seat has signed. The unlocking scripts are filled in later, by send.
  const tx = new Transaction(
    1,
    coins.map(({ tx: { txid }, vout }) => ({
      sourceTXID: txid,
      sourceOutputIndex: vout,
      sequence: 0xffffffff,
      unlockingScript: UnlockingScript.fromHex(''),
    })),
    outputs.map(({ address, satoshis }) => ({
      lockingScript: LockingScript.fromBinaryView(p2pkhScript(address)),
      satoshis,
    })),
    0,
  )
  // Each input has its own hash, made from the value and the lock of the coin that it spends.
  // SCOPE.ALL ties a signature to all inputs and outputs, so neither seat can be paid differently
  // afterwards.
  const hashes = coins.map(({ satoshis }, at) =>
    toHex(hash256(inputPreimage(tx, at, { satoshis, subscript: fromHex(LOCK) }, SCOPE.ALL))),
  )
  // The id is the start of the unsigned transaction's txid. The same coins in the same order
  // therefore give the same id, and a plan that is built again for the next request can still be
  // signed under the id that the app saw.
  return {
    id: tx.id('hex').slice(0, 16),
    unsigned: tx.toHex(),
    inputs: coins.map(({ tx: { txid }, vout, satoshis }) => ({ outpoint: `${txid}_${vout}`, sats: satoshis })),
    hashes,
    signed: [],
    pay,
    fee,
    coins,
    sigs: new Map(),
    outputs: outputs.map(({ satoshis }) => ({ sats: satoshis })),
  }
}

export const casino: AppService<CasinoDesk> = {
  desk: () => ({ lie: null, told: new Set(), copies: new Map() }),
  routes: (world, desk) => {
    // The routes share this one release. Asking for the pot makes or renews it, signing fills it,
    // and sending it clears it, so there is at most one on offer.
    let offered: Release | null = null
    const released: { ts: number; outputs: { sats: number }[] }[] = []

    /** The reported coins that are still in the pot. */
    const coins = () =>
      [...desk.told].flatMap((txid) =>
        (world.main.tx(txid)?.outputs ?? []).filter(({ script, spentBy }) => toHex(script) === LOCK && !spentBy),
      )
    const plan = () => {
      // Once somebody has signed it, the plan stays as it is: coins that come in later go out with the next one.
      if (!offered?.signed.length) offered = releaseOf(coins().filter(({ tx }) => tx.block))
      return offered
    }
    return {
      'GET /api/casino/pot': () => {
        const sumOf = (of: readonly Output[]) => of.reduce((sum, { satoshis }) => sum + satoshis, 0)
        const open = plan()
        const { coins: _, sigs: __, ...shown } = open ?? { coins: null, sigs: null }
        const status = {
          ready: true,
          potScript: LOCK,
          keys: POT_SEATS.map(({ key }) => key),
          holders: POT_SEATS.map(({ address }) => address),
          total: sumOf(coins().filter(({ tx }) => tx.block)),
          waiting: sumOf(coins().filter(({ tx }) => !tx.block)),
          plan: open && (shown as Plan),
          released,
        }
        // The lie gets a deep copy, so whatever it changes there leaves the real release alone.
        return desk.lie?.(structuredClone(status)) ?? status
      },
      'POST /api/casino/pot/paid': async (call) => {
        const { rawTx, txid } = await recordIn(call)
        const id = typeof rawTx === 'string' ? txidOf(rawTx) : String(txid)
        // A transaction that the chain knows already is not sent again, so an app may report one
        // payment twice. A bare txid can only be looked up, which is why an unknown one ends in
        // the 503 below.
        const tx = world.main.tx(id) ?? (typeof rawTx === 'string' ? world.main.accept(rawTx) : null)
        if (!tx) throw new Refused(503, { error: 'That transaction is not on the chain yet.' })
        if (!tx.outputs.some(({ script }) => toHex(script) === LOCK))
          throw new Refused(400, { error: 'That pays nothing into the pot.' })
        desk.told.add(tx.txid)
        return { ok: true }
      },
      'POST /api/casino/pot/release/sign': async (call) => {
        const { plan: id, pos, sigs } = await recordIn(call)
        // The id must match, because the signatures belong to the hashes of one release. An app
        // that looked at the pot before more coins came in has to fetch the new plan first.
        if (!offered || id !== offered.id) throw new Refused(409, { error: 'That release is not on offer any more.' })
        const seat = POT_SEATS[Number(pos)]
        const given = Array.isArray(sigs) ? sigs.map(String) : []
        // Every input needs a signature by this seat's key. The last byte, 41, is the signature's
        // scope and not part of what verifyHash checks, so it is cut off first. A position without
        // a seat fails here too.
        const isRight = offered.hashes.every((hash, at) => {
          const sig = given[at] ?? ''
          return sig.endsWith('41') && seat && verifyHash(fromHex(seat.key), fromHex(hash), fromHex(sig.slice(0, -2)))
        })
        // The check above looks at one signature for each hash; comparing the lengths also turns
        // away lists with extra ones.
        if (!isRight || given.length !== offered.hashes.length)
          throw new Refused(400, { error: 'That signature does not open the pot.' })
        // Kept by seat, so a seat that signs twice replaces its own signatures and still counts
        // once.
        offered.sigs.set(Number(pos), given)
        offered.signed = [...offered.sigs.keys()].sort()
        if (offered.signed.length < 2) return { released: false }
        // Sending comes before the bookkeeping: if it throws, the release is not listed as done
        // and stays on offer.
        send(world, offered)
        released.unshift({ ts: unixNow(), outputs: offered.outputs })
        offered = null
        return { released: true }
      },
      'POST /api/casino/self': async (call) => {
        const { id, box, note } = await recordIn(call)
        const { pub, record } = signerOf(Object(note))
        // The signed note has to name the same id as the request, so a note made for one copy
        // cannot be used to store another.
        if (record.p !== 'quenrix-casino-self' || record.id !== id || typeof box !== 'string')
          throw new Refused(400, { error: 'That note is for another copy.' })
        const kept = desk.copies.get(String(id)) ?? { pub, boxes: [] }
        // Whoever stores the first copy under an id owns that id; later copies must be signed with
        // the same key.
        if (kept.pub !== pub) throw new Refused(403, { error: 'That is the copy of somebody else.' })
        // The newest comes first. A box that is sent again moves to the front instead of filling a
        // second place, and whatever is beyond BOXES drops off the end.
        kept.boxes = [{ box, t: Number(record.t) }, ...kept.boxes.filter((one) => one.box !== box)].slice(0, BOXES)
        desk.copies.set(String(id), kept)
        return { ok: true }
      },
      'GET /api/casino/self/:id': ({ part }) => ({ sealed: desk.copies.get(part('id'))?.boxes ?? [] }),
    }
  },
}

/** Sends a release. The chain itself checks that both have signed. */
function send({ main }: World, { unsigned, sigs }: Release): void {
  const tx = Transaction.fromHex(unsigned)
  for (const [at, input] of tx.inputs.entries()) {
    // Signatures go in seat order, since OP_CHECKMULTISIG wants them in the order of the keys.
    // Each gets its length in bytes in front: 144 hex digits are 72 bytes, so the push starts with
    // 48.
    const pushes = [0, 1].map((pos) => {
      const sig = sigs.get(pos)?.[at] ?? ''
      return (sig.length / 2).toString(16).padStart(2, '0') + sig
    })
    // The leading 00 is the extra item that OP_CHECKMULTISIG takes off the stack besides the
    // signatures; without it the script fails.
    input.unlockingScript = UnlockingScript.fromHex(`00${pushes.join('')}`)
  }
  main.accept(tx.toHex())
}
