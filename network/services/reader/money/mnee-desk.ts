// The dollar's books on the local network: which outputs are real, and the co-signer, without whom none of them moves.
import { LockingScript, Transaction, UnlockingScript } from '@bsv/sdk'
import { addressOf, addressOfHash } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { inputPreimage, SCOPE, signPreimage } from '#chain/scripts/sign-input.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { type FeeBand, MNEE_TOKEN_ID, mneeFee } from '#chains/catalogue/mnee-amounts.ts'
import { mneeLock } from '#chains/mnee/lock.ts'
import { fromBase64, joinBytes, sameBytes, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson, pick } from '#common/json.ts'
import { newId } from '#common/random.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import { readTransactions } from '../../../ledger/read-transaction.ts'
import type { Output } from '../../../ledger/records.ts'
import { HOUSE_ADDRESS } from '../house.ts'

/** Public, like all keys here. */
const APPROVER_KEY = sha256(utf8('the co-signer of the local network'))
const APPROVER = publicKeyOf(APPROVER_KEY)
const PURSE = addressOf(APPROVER)
/** How many bytes the co-signer's input adds to a transaction. */
const PURSE_INPUT_BYTES = 150
/** The size of the co-signer's signature, which comes before the owner's in every input. */
const SIGNATURE_BYTES = 73

const FEES: readonly FeeBand[] = [
  { min: 1, max: 1_000_000, fee: 100 },
  { min: 1_000_001, max: Number.MAX_SAFE_INTEGER, fee: 1000 },
]

interface MneeOutput {
  txid: string
  vout: number
  address: string
  units: number
}

interface Ticket {
  status: 'SUCCESS' | 'FAILED'
  txid?: string
  hex?: string
  errors?: string[]
}

const nameOf = ({ txid, vout }: { txid: string; vout: number }) => `${txid}_${vout}`

export class MneeDesk {
  readonly config = { tokenId: MNEE_TOKEN_ID, approver: toHex(APPROVER), feeAddress: HOUSE_ADDRESS, fees: FEES }
  readonly tickets = new Map<string, Ticket>()
  readonly #ledger: Ledger
  /** By outpoint, spent ones too. */
  readonly #outputs = new Map<string, MneeOutput>()

  constructor(ledger: Ledger) {
    this.#ledger = ledger
  }

  /** Makes new dollars for an address. */
  issue(address: string, units: number): void {
    const { txid } = this.#ledger.pay([{ script: mneeLock(address, this.config.approver, units), satoshis: 1 }])
    this.#outputs.set(nameOf({ txid, vout: 0 }), { txid, vout: 0, address, units })
  }

  heldBy(address: string): MneeOutput[] {
    const isThere = ({ txid, vout }: MneeOutput) => this.#ledger.tx(txid)?.outputs[vout]?.spentBy === null
    return [...this.#outputs.values()].filter((output) => output.address === address && isThere(output))
  }

  /** Signs and sends a transfer if its amounts are right. Returns the id of a ticket that says what became of it. */
  transfer(rawtx: string): string {
    const id = newId()
    try {
      const [tx] = readTransactions(fromBase64(rawtx))
      if (!tx) throw new Error('There is no transaction.')
      const made = this.#checked(tx)
      const { txid, raw } = this.#ledger.accept(this.#cosign(tx).toUint8Array())
      for (const [vout, output] of made.entries()) this.#outputs.set(nameOf({ txid, vout }), { ...output, txid, vout })
      this.tickets.set(id, { status: 'SUCCESS', txid, hex: toHex(raw) })
    } catch (error) {
      this.tickets.set(id, { status: 'FAILED', errors: [error instanceof Error ? error.message : String(error)] })
    }
    return id
  }

  #spent(tx: Transaction): Output[] {
    return tx.inputs.map(({ sourceTXID = '', sourceOutputIndex }) => {
      const output = this.#ledger.tx(sourceTXID)?.outputs[sourceOutputIndex]
      if (!output || !this.#outputs.has(nameOf({ txid: sourceTXID, vout: sourceOutputIndex })))
        throw new Error('An input is not MNEE.')
      return output
    })
  }

  /** The outputs that a transfer makes. Throws unless they add up to the inputs and contain the fee. */
  #checked(tx: Transaction): Omit<MneeOutput, 'txid' | 'vout'>[] {
    const held = this.#spent(tx).reduce((sum, { tx: { txid }, vout }) => {
      return sum + (this.#outputs.get(nameOf({ txid, vout }))?.units ?? 0)
    }, 0)
    const outputs = tx.outputs.map(({ lockingScript }) => this.#read(lockingScript.toUint8Array()))
    const total = outputs.reduce((sum, { units }) => sum + units, 0)
    if (total !== held) throw new Error('The amounts do not add up.')
    const payer = this.#outputs.get(
      nameOf({ txid: tx.inputs[0]?.sourceTXID ?? '', vout: tx.inputs[0]?.sourceOutputIndex ?? 0 }),
    )
    const isFee = ({ address }: { address: string }) => address === HOUSE_ADDRESS
    const sent = outputs.filter((output) => !isFee(output) && output.address !== payer?.address)
    const fee = mneeFee(sent.reduce((sum, { units }) => sum + units, 0) || 1, FEES) ?? 0
    if (outputs.filter(isFee).reduce((sum, { units }) => sum + units, 0) < fee) throw new Error('The fee is missing.')
    return outputs
  }

  /** The owner and the amount of an output; throws unless its script is exactly MNEE's lock. */
  #read(script: Uint8Array): Omit<MneeOutput, 'txid' | 'vout'> {
    const chunks = LockingScript.fromBinary(script).chunks
    const units = Number(pick(parseJson(new TextDecoder().decode(Uint8Array.from(chunks[6]?.data ?? []))), 'amt'))
    const address = addressOfHash(Uint8Array.from(chunks[10]?.data ?? []))
    if (!(units >= 1) || !sameBytes(script, mneeLock(address, this.config.approver, units)))
      throw new Error('An output is not MNEE.')
    return { address, units }
  }

  /** Adds the second signature to every input, and a coin that pays the miners. */
  #cosign(tx: Transaction): Transaction {
    const spent = this.#spent(tx)
    const bytes = tx.toUint8Array().length + tx.inputs.length * SIGNATURE_BYTES + PURSE_INPUT_BYTES
    const satoshis = tx.outputs.length - tx.inputs.length + Math.ceil((bytes * this.#ledger.feePerKb) / 1000) + 1
    const lock = p2pkhScript(PURSE)
    const purse = this.#ledger.pay([{ script: lock, satoshis }])
    const joined = new Transaction(
      tx.version,
      [...tx.inputs, { sourceTXID: purse.txid, sourceOutputIndex: 0, sequence: 0xffffffff }],
      tx.outputs,
      tx.lockTime,
    )
    const sign = (i: number, satoshis: number, subscript: Uint8Array, scope: number) =>
      signPreimage(APPROVER_KEY, inputPreimage(joined, i, { satoshis, subscript }, scope), scope)
    const unlocks = spent.map(({ script, satoshis }, i) => {
      const second = writeScript(sign(i, satoshis, script, SCOPE.ALL_ANYONE))
      return joinBytes(second, tx.inputs[i]?.unlockingScript?.toUint8Array() ?? new Uint8Array())
    })
    unlocks.push(writeScript(sign(spent.length, satoshis, lock, SCOPE.ALL), APPROVER))
    joined.inputs.forEach((input, i) => {
      input.unlockingScript = UnlockingScript.fromHex(toHex(unlocks[i] ?? new Uint8Array()))
    })
    return joined
  }
}
