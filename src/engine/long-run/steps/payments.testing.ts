// Money that goes out and comes in.
import { addressOf as addressOfKey } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { privateKeyForPath } from '#chain/keys/key-material.ts'
import { encodeBrc29Path } from '#chain/keys/key-paths.ts'
import { toHex } from '#common/bytes.ts'
import { codeOf, messageOf } from '#common/errors.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { stranger } from '../../payments/on-chain.testing.ts'
import { type Person, reopen } from '../people.testing.ts'
import {
  addressOf,
  noteFor,
  one,
  type PaymentNote,
  payee,
  type Run,
  type Steps,
  somebody,
  someWallet,
} from '../run.testing.ts'

/**
 * When all four tries end with an unknown outcome, pay returns without an error and note.told
 * keeps the value that noteFor gave it.
 */
const TRIES = 4

/** Pays, and sends the same payment again while its outcome is unknown. The app may be closed in between. */
export async function pay(run: Run, payer: Person, mayClose = true): Promise<void> {
  const to = await payee(run, payer)
  const note = noteFor(run, payer, to)
  // About one payment in three is tied to a single source of the payer. If there is none to pick,
  // `from` stays undefined and the request names no source.
  const from = run.next(3) === 0 ? one(run, payer.wallet.sources)?.id : undefined
  // Built once, outside the loop, so that each try repeats the same payee, amount and source.
  // Drawing new values for a retry would ask for a second payment.
  const request = { to, satoshis: note.satoshis, ...(from && { fromSourceIds: [from] }) }
  for (let tries = 0; tries < TRIES; tries++)
    try {
      note.txid = (await payer.wallet.send(request)).txid
      note.told = 'sent'
      return
    } catch (error) {
      // Any other error settles the note as not sent and ends the tries.
      if (codeOf(error) !== 'outcome-unknown') {
        note.told = 'not sent'
        return
      }
      // Callers pass mayClose as false while other work uses the same wallet. The loop reads
      // payer.wallet anew on each try instead of keeping it in a variable, so it follows a wallet
      // that reopening puts in its place.
      if (mayClose && run.next(3) === 0) await reopen(payer)
      // A failed read of the chain is swallowed, since it must not end the tries.
      if (run.next(2) === 0) await payer.wallet.refresh().catch(() => {})
    }
}

const outputOf = ({ network }: Run, { to, satoshis }: PaymentNote): ScriptOutput => ({
  lockingScript: toHex(network.main.lockOf(to)),
  satoshis,
})

/** Signs a payment for a page, which sends it at once, or after other things have happened, or never. */
async function payForPage(run: Run, payer: Person, untilSent: boolean): Promise<void> {
  const note = noteFor(run, payer, await payee(run, payer))
  // Signing alone moves no money, so this already holds if preparing the payment throws.
  note.told = 'not sent'
  const { wallet } = payer
  const { reference, tx } = await wallet.prepareToScripts([outputOf(run, note)], { untilSent })
  // The signed transaction has its txid before anything is sent, so the note can be matched with
  // the ledger even if every commit fails.
  note.txid = tx.id('hex')
  // Another payment by the same payer may come between signing and sending. It must not reopen the
  // app, because `wallet` and `reference` are still needed below.
  if (!untilSent && run.next(3) === 0) await pay(run, payer, false)
  // A page that sends at once starts at 0 and has four tries. Otherwise the start is 0 to 4: a
  // start of 1 leaves three tries, and a start of 4 leaves none, so the payment is never sent.
  for (let tries = untilSent ? 0 : run.next(TRIES + 1); tries < TRIES && note.told !== 'sent'; tries++)
    try {
      await wallet.commitPrepared(reference)
      note.told = 'sent'
    } catch (error) {
      // Once a try ended as unsure, a later error of another kind only stops the loop: the note
      // stays unsure, because the earlier try may have reached the miners.
      if (codeOf(error) === 'outcome-unknown') note.told = 'unsure'
      else break
    }
  wallet.discardPrepared(reference)
}

/**
 * Signs a payment that will leave without a network. If the wallet already keeps such a payment, ends that instead:
 * somebody else hands it to the miners, or its payer sends or cancels it.
 */
async function payByRadio(run: Run, payer: Person): Promise<void> {
  const { wallet } = payer
  // Looks at the first kept payment only, so one call either signs a new payment or deals with one
  // that an earlier call left.
  const [kept] = wallet.keptPayments()
  if (!kept) {
    const note = noteFor(run, payer, await stranger())
    note.told = 'not sent'
    note.txid = (await wallet.radioPayment(note.to, note.satoshis)).txid
    return
  }
  // The txid that was noted at signing leads back to the note of the kept payment.
  const note = run.payments.find(({ txid }) => txid === kept.txid)
  const end = run.next(3)
  if (end === 0) wallet.discardPrepared(kept.reference)
  // An end of 0 has discarded the payment, and its note rightly still says not sent. Without a
  // note, the other two ends are skipped, as there is nowhere to record them.
  if (!note || end === 0) return
  try {
    if (end === 1) {
      // The ledger takes the raw transaction directly, without the wallet's part in it, so the
      // payer has no answer of its own and the note becomes unsure.
      run.network.main.accept(kept.rawTx)
      note.told = 'unsure'
      return
    }
    await wallet.commitPrepared(kept.reference)
    note.told = 'sent'
  } catch (error) {
    if (codeOf(error) === 'outcome-unknown') note.told = 'unsure'
  }
}

async function payMany(run: Run, payer: Person): Promise<void> {
  const payees = await Promise.all([stranger(), stranger(), stranger()])
  // Each note becomes a payment of its own with a single output, so results and notes share one
  // order.
  const notes = payees.map((to) => noteFor(run, payer, to))
  const { results } = await payer.wallet
    .payMany(notes.map((note) => [outputOf(run, note)]))
    .catch((error) => ({ results: notes.map(() => ({ error: messageOf(error) })) }))
  // A result with a txid counts as sent. A missing result, or an error that doesn't say the money
  // may have gone out, counts as not sent. With that phrase in the error, the note stays as it
  // was.
  for (const [place, note] of notes.entries()) {
    const result = results[place]
    if (result && 'txid' in result) Object.assign(note, { told: 'sent', txid: result.txid })
    else if (!result?.error.includes('may have gone out')) note.told = 'not sent'
  }
}

/** A payment to a key that the payer derived from the person's identity. */
async function payDerived({ network, next }: Run, { wallet }: Person): Promise<void> {
  const material = wallet.material.get(wallet.identitySource()?.id ?? '')
  if (!material) return
  const payment = {
    senderIdentityKey: toHex(publicKeyOf(new Uint8Array(32).fill(9))),
    derivationPrefix: 'cGF5',
    derivationSuffix: String(next(1_000_000)),
  }
  // The path is made from the same three fields that internalizePayment receives below, so the
  // wallet has what it needs to find the key for this address.
  const path = encodeBrc29Path(payment.senderIdentityKey, payment.derivationPrefix, payment.derivationSuffix)
  const address = addressOfKey(publicKeyOf(privateKeyForPath(material, path)))
  const { raw, outputs } = network.main.pay(address, 3_000 + next(3_000))
  const lock = toHex(network.main.lockOf(address))
  // Finds the output by its script, so nothing here depends on where the ledger puts it among the
  // outputs.
  const outputIndex = outputs.findIndex(({ script }) => toHex(script) === lock)
  await wallet.internalizePayment({ ...payment, rawTx: toHex(raw), outputIndex })
}

/** Waits for all payments even if one fails, so that nobody closes the app while payments are under way. */
async function together(works: readonly Promise<unknown>[]): Promise<void> {
  const ends = await Promise.allSettled(works)
  // Throws the first failure in the order of `works`, not in the order of time. Further failures
  // are dropped.
  for (const end of ends) if (end.status === 'rejected') throw end.reason
}

export const PAYMENTS: Steps = {
  'one pays': (run) => pay(run, somebody(run)),
  'one pays three at once': (run) => {
    // One payer for all three, so that the payments compete for the same coins. None may close the
    // app under the others.
    const payer = somebody(run)
    return together([pay(run, payer, false), pay(run, payer, false), pay(run, payer, false)])
  },
  'one pays while the wallet reads the chain': (run) => {
    const payer = somebody(run)
    return together([payer.wallet.refresh(undefined, undefined, { background: true }), pay(run, payer, false)])
  },
  'pages and their user pay at once': (run) => {
    const payer = somebody(run)
    return together([payForPage(run, payer, true), payForPage(run, payer, true), pay(run, payer, false)])
  },
  'a page keeps a payment back': (run) => payForPage(run, somebody(run), false),
  'a payment leaves by radio': (run) => payByRadio(run, somebody(run)),
  'one pays many': (run) => payMany(run, somebody(run)),
  'one empties a wallet': async (run) => {
    // No note is made for a sweep, as its amount isn't known beforehand.
    const { wallet, sourceId } = someWallet(run)
    await wallet.send({ to: await stranger(), sweep: true, fromSourceIds: [sourceId] })
  },
  'one clicks for a word': (run) => somebody(run).wallet.clicks('word', 1 + run.next(4)),
  'a payment that waits is sped up': async (run) => {
    const { wallet } = somebody(run)
    const stuck = one(run, wallet.stuckTransactions())
    if (stuck) await wallet.boostTransaction(stuck.txid)
  },
  'one is paid': async (run) =>
    // Choose an amount that differs from those of the payments that the test counts.
    void run.network.main.pay(await addressOf(run, somebody(run)), 1_000 * (5 + run.next(100)) + 999),
  'one is paid at a derived key': (run) => payDerived(run, somebody(run)),
}
