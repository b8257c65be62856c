// When every step of a launch has sold, the house opens the coin's pool, from the money in the pot and the coins that
// were held back there.
import { LockingScript, Transaction } from '@bsv/sdk'
import { indexingOutput, poolOutputs } from '#chain/pools/pool-outputs.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Output } from '../../../ledger/records.ts'
import { fundAddressOf, outputsOf, tokenHeldIn } from '../../ordinals/tokens.ts'
import { HOUSE_KEY } from '../house.ts'
import { FOUNDERS, housePub, POT, poolLock, unlockPot } from './house-locks.ts'
import { assertions, launchOf } from './launches.ts'
import { poolOf } from './pool-book.ts'

/**
 * Turns finished launches into pools on the ledger. The function from poolOpener walks the
 * launches, isDue picks those that qualify, and openPool spends the pot's payments and held coins
 * into one transaction with the pool's two outputs and a signed record. Once the ledger has
 * accepted it, poolOf finds that pool and the launch is no longer due, so repeated calls open it
 * once.
 */
type Launch = NonNullable<ReturnType<typeof launchOf>>

/** The size in bytes of an input with two signatures, and of everything else. */
const INPUT_BYTES = 200
const OTHER_BYTES = 2_000

/** The outputs in the pot with which the steps were paid for. */
function paidInto(ledger: Ledger, { steps, pot }: Launch): Output[] {
  // Two steps of the same price can be bought in one transaction. Remembering the outputs already
  // found gives each step its own payment instead of counting the first one twice.
  const found = new Set<Output>()
  for (const { outpoint, price } of steps) {
    const [txid = '', vout] = outpoint.split('_')
    // A step's outpoint is the offer itself; the transaction that spent it is the purchase, and
    // the payment is among that one's outputs.
    const buyer = ledger.tx(txid)?.outputs[Number(vout)]?.spentBy?.tx
    const paid = buyer?.outputs.find(
      (output) => !output.spentBy && !found.has(output) && output.satoshis === price && toHex(output.script) === pot,
    )
    if (paid) found.add(paid)
  }
  return [...found]
}

/**
 * Compares only the end of the script, because a token output carries its token data ahead of the
 * lock.
 */
const heldIn = (ledger: Ledger, { token, pot }: Launch): Output[] =>
  outputsOf(ledger, token).filter(({ spentBy, script }) => !spentBy && toHex(script).endsWith(pot))

async function openPool(ledger: Ledger, launch: Launch): Promise<void> {
  const { token } = launch
  const paid = paidInto(ledger, launch)
  const held = heldIn(ledger, launch)
  const spends = [...paid, ...held]
  const coins = held.reduce((sum, output) => sum + (tokenHeldIn(output)?.amt ?? 0n), 0n)
  const payload = { token, lock: 'v2', house: housePub(), founders: FOUNDERS, bsv: 0, coins: 1, lockShares: true }
  const record = { p: 'morvik-assert', type: 'pool', payload, t: unixNow(), app: 'quenrix' }
  const notice = recordScript('morvik-assert', await signRecord(signerOf(HOUSE_KEY), record))
  const indexing = indexingOutput(fundAddressOf(token), 1)
  // With 22 inputs the size is taken as 22 × 200 + 2,000 = 6,400 bytes, which at 100 sats per
  // 1,000 bytes costs 640 sats.
  const fee = Math.ceil(((spends.length * INPUT_BYTES + OTHER_BYTES) * ledger.feePerKb) / 1000)
  const bsv = paid.reduce((sum, { satoshis }) => sum + satoshis, 0) - indexing.satoshis - fee
  // The pool's outputs must come first: the pool book reads the reserves from the first two
  // outputs and refuses anything else there.
  const outputs: ScriptOutput[] = [
    ...poolOutputs(token, poolLock(token), { bsv: BigInt(bsv), coins }),
    indexing,
    { lockingScript: notice, satoshis: 0 },
  ]
  const transaction = new Transaction(
    1,
    spends.map(({ tx, vout }) => ({ sourceTXID: tx.txid, sourceOutputIndex: vout, sequence: 0xffffffff })),
    outputs.map(({ lockingScript, satoshis }) => ({ lockingScript: LockingScript.fromHex(lockingScript), satoshis })),
    0,
  )
  // Signing waits until the inputs and outputs are complete, since the signatures cover them. The
  // index is the same in both lists because the inputs were made from the spends in order.
  for (const [index, { satoshis, script }] of spends.entries()) {
    const input = transaction.inputs[index]
    if (input) input.unlockingScript = unlockPot(transaction, index, { satoshis, subscript: script })
  }
  ledger.accept(transaction.toUint8Array())
}

const isDue = (ledger: Ledger, launch: Launch | null): launch is Launch =>
  launch?.graduated === true && launch.held && launch.pot === POT && !poolOf(ledger, launch.token)

/** Returns a function that opens the pools that are due. Calls at the same time wait for the same work. */
export function poolOpener(ledger: Ledger): () => Promise<void> {
  const openDue = async () => {
    for (const { txid } of assertions(ledger, 'launch')) {
      const launch = launchOf(ledger, txid)
      if (isDue(ledger, launch)) await openPool(ledger, launch)
    }
  }
  let opening: Promise<void> | null = null
  return () => {
    // Opening awaits a signature before the ledger changes, so two separate runs could find the
    // same launch due and spend its pot twice. The shared promise is cleared after a failure too,
    // which lets the next call try again.
    opening ??= openDue().finally(() => {
      opening = null
    })
    return opening
  }
}
