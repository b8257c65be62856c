// What a miner asks of a transaction before it takes it.
import { LockingScript, OP, Spend, type Transaction, UnlockingScript } from '@bsv/sdk'
import type { Output } from './records.ts'
import { Refusal } from './refusal.ts'

/**
 * The sequence by which an input waives the lock time. One input with another value is enough to
 * make the lock time count.
 */
const FINAL = 0xffffffff
/** Lock times below this are block heights; all others are Unix seconds. */
const LOCK_TIME_IS_DATE = 500_000_000

/** The script rules of today's nodes. Transactions of version 1 also have to keep those that prevent altered copies. */
const RULES = ['GENESIS', 'UTXO_AFTER_GENESIS', 'UTXO_AFTER_CHRONICLE', 'SIGHASH_FORKID', 'STRICTENC']
const RULES_OF_VERSION_1 = [...RULES, 'LOW_S', 'NULLFAIL', 'NULLDUMMY', 'MINIMALDATA', 'SIGPUSHONLY', 'CLEANSTACK']

interface Tip {
  height: number
  time: number
}

const total = (amounts: readonly { satoshis?: number }[]) =>
  amounts.reduce((sum, { satoshis = 0 }) => sum + satoshis, 0)

/**
 * Only outputs with such a script may carry zero satoshis. A script that begins with OP_RETURN
 * alone does not count here.
 */
const isData = (script: Uint8Array) => script[0] === OP.OP_0 && script[1] === OP.OP_RETURN

/** Throws a refusal unless the transaction may spend these outputs in the block after the tip. */
export function checkTransaction(transaction: Transaction, spent: readonly Output[], feePerKb: number, tip: Tip): void {
  const txid = transaction.id('hex')
  if (transaction.outputs.length === 0) throw new Refusal('pays-nobody', txid)
  if (!isFinal(transaction, tip)) throw new Refusal('not-final', txid)
  if (transaction.outputs.some((output) => !output.satoshis && !isData(output.lockingScript.toUint8Array())))
    throw new Refusal('dust', txid)
  // Negative when the outputs hand out more than the inputs bring, which is refused before the fee
  // is compared.
  const fee = total(spent) - total(transaction.outputs)
  if (fee < 0) throw new Refusal('amounts', txid)
  // Rounded up, so a part of a satoshi costs a whole one: 226 bytes at 100 per 1000 bytes come to
  // 22.6, so 23 are asked, and a fee of 22 is refused with the detail "22 < 23".
  const asked = Math.ceil((transaction.toUint8Array().length * feePerKb) / 1000)
  if (fee < asked) throw new Refusal('fee', txid, `${fee} < ${asked}`)
  checkScripts(transaction, spent, txid)
}

function isFinal({ lockTime, inputs }: Transaction, tip: Tip): boolean {
  // A height is compared with that of the next block: with the tip at 100, lock time 100 passes
  // and 101 has to wait. A date has to lie before the tip's own time.
  return (
    lockTime === 0 ||
    lockTime < (lockTime < LOCK_TIME_IS_DATE ? tip.height + 1 : tip.time) ||
    inputs.every((input) => input.sequence === FINAL)
  )
}

function checkScripts(transaction: Transaction, spent: readonly Output[], txid: string): void {
  const sigHashCache = transaction.getSignatureHashCache()
  transaction.inputs.forEach((input, inputIndex) => {
    // Outputs are matched to inputs by position, so the caller has to pass them in the order of
    // the inputs. A gap is the caller's mistake and no refusal.
    const output = spent[inputIndex]
    if (!output) throw new RangeError(`Input ${inputIndex} has no output to spend.`)
    const spend = new Spend({
      sourceTXID: output.tx.txid,
      sourceOutputIndex: output.vout,
      sourceSatoshis: output.satoshis,
      lockingScript: LockingScript.fromBinary(output.script),
      transactionVersion: transaction.version,
      allInputs: transaction.inputs,
      otherInputs: [],
      outputs: transaction.outputs,
      unlockingScript: input.unlockingScript ?? new UnlockingScript(),
      inputSequence: input.sequence ?? FINAL,
      inputIndex,
      lockTime: transaction.lockTime,
      verifyFlags: transaction.version > 1 ? RULES : RULES_OF_VERSION_1,
      sigHashCache,
    })
    try {
      spend.validate()
    } catch (error) {
      // Only the first line of the error goes into the refusal, after the number of the input.
      const said = error instanceof Error ? error.message.split('\n')[0] : String(error)
      throw new Refusal('script', txid, `input ${inputIndex}: ${said}`)
    }
  })
}
