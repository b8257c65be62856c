// A small Solana: SOL and USDC, the rent rule, transactions with one signature.
import { ed25519 } from '@noble/curves/ed25519.js'
import { base58 } from '@scure/base'
import { SOL_FEE } from '#chains/solana/sol.ts'
import { ATA_PROGRAM, associatedTokenAccount, TOKEN_PROGRAM } from '#chains/solana/token-account.ts'
import { USDC_SOL } from '#chains/usdc-addresses.ts'
import { randomBytes } from '#common/random.ts'
import { Cursor } from './cursor.ts'
import { ChainRefusal } from './refusal.ts'

const SYSTEM_PROGRAM = '1'.repeat(32)
/**
 * In lamports: a writable account must end a transaction with nothing or with at least this much.
 */
const LEAST = 890_880n
const TOKEN_RENT = 2_039_280n

/**
 * `data` is a cursor, so whatever `run` reads from it is used up.
 */
interface Instruction {
  program: string
  accounts: string[]
  data: Cursor
}

interface TokenAccount {
  owner: string
  units: bigint
}

/**
 * Kept in one object so that `accept` can work on a copy of both maps and put it in place with one
 * assignment.
 */
interface Accounts {
  lamports: Map<string, bigint>
  usdc: Map<string, TokenAccount>
}

/**
 * The return type `never` tells TypeScript that the code after a call is not reached, so `run` can
 * use `from` and `to` without further checks.
 */
function refuse(why: string): never {
  throw new ChainRefusal(`Transaction simulation failed: ${why}`, -32002)
}

export class SolanaLedger {
  #accounts: Accounts = { lamports: new Map(), usdc: new Map() }
  readonly #blockhashes = new Set<string>()
  readonly #taken = new Set<string>()
  /** The height of the last block. */
  height = 1

  /**
   * Remembers each hash it gives out, as `accept` takes only those. Using a hash does not remove
   * it.
   */
  blockhash(): string {
    const hash = base58.encode(randomBytes(32))
    this.#blockhashes.add(hash)
    return hash
  }

  lamports(address: string): bigint {
    return this.#accounts.lamports.get(address) ?? 0n
  }

  setLamports(address: string, lamports: bigint): void {
    this.#accounts.lamports.set(address, lamports)
  }

  /** What a token account holds; undefined if there is no such account. */
  tokenAccount(account: string): TokenAccount | undefined {
    return this.#accounts.usdc.get(account)
  }

  usdc(owner: string): bigint {
    return this.tokenAccount(associatedTokenAccount(owner))?.units ?? 0n
  }

  setUsdc(owner: string, units: bigint): void {
    // Replaces the account at the owner's derived address or creates it, without charging rent.
    this.#accounts.usdc.set(associatedTokenAccount(owner), { owner, units })
  }

  knows(signature: string): boolean {
    return this.#taken.has(signature)
  }

  /** Runs a transaction whole or not at all; returns its signature. */
  accept(bytes: Uint8Array): string {
    const cursor = new Cursor(bytes)
    if (cursor.byte() !== 1) refuse('one signature is expected')
    const signature = cursor.take(64)
    // One count byte and 64 bytes of signature come before the message, and the signature covers
    // everything after them.
    const message = bytes.slice(65)
    const [signers, , readOnly] = cursor.take(3)
    const keys = cursor.times(cursor.byte(), () => base58.encode(cursor.take(32)))
    const [payer = ''] = keys
    if (signers !== 1 || !ed25519.verify(signature, message, base58.decode(payer)))
      throw new ChainRefusal('Transaction signature verification failure', -32003)
    const id = base58.encode(signature)
    if (this.#taken.has(id)) refuse('This transaction has already been processed')
    // This read also moves the cursor past the blockhash to the instructions, so it has to stay
    // between the keys and the loop.
    if (!this.#blockhashes.has(base58.encode(cursor.take(32)))) refuse('Blockhash not found')

    // Everything below works on copies, so a refusal halfway leaves the ledger untouched. Copying
    // the maps is enough because `run` replaces token accounts and does not alter them in place.
    const accounts: Accounts = { lamports: new Map(this.#accounts.lamports), usdc: new Map(this.#accounts.usdc) }
    // The fee goes first, so the instructions can spend only what is left.
    move(accounts, payer, null, SOL_FEE)
    // Read-only keys stand at the end of the list. With 5 keys and 2 of them read-only, the first
    // 3 are writable.
    const writable = keys.slice(0, keys.length - (readOnly ?? 0))
    for (const instruction of cursor.times(cursor.byte(), () => instructionAt(cursor, keys)))
      run(accounts, instruction, { payer, writable })
    for (const key of writable) {
      const held = accounts.lamports.get(key) ?? 0n
      // Checked after all instructions, so an account may be below the limit in between. Ending at
      // 0 passes, 500,000 is refused.
      if (held > 0n && held < LEAST) refuse('Transaction results in an account with insufficient funds for rent')
    }
    this.#accounts = accounts
    this.#taken.add(id)
    return id
  }
}

/**
 * The order of the properties is the order of the bytes: program index, account indexes, data. The
 * data gets its own cursor, so an instruction cannot read into the next one.
 */
function instructionAt(cursor: Cursor, keys: readonly string[]): Instruction {
  const key = () => keys[cursor.byte()] ?? refuse('an account index is out of range')
  return { program: key(), accounts: cursor.times(cursor.byte(), key), data: new Cursor(cursor.take(cursor.byte())) }
}

/** Moves lamports. If `to` is null, they are gone: that is how fees and rent are paid. */
function move({ lamports }: Accounts, from: string, to: string | null, amount: bigint): void {
  const held = lamports.get(from) ?? 0n
  if (held === 0n) refuse('Attempt to debit an account but found no record of a prior credit.')
  if (held < amount) refuse('Error processing Instruction 0: custom program error: 0x1')
  lamports.set(from, held - amount)
  // Reads the receiver after the sender is written, so a transfer to oneself leaves the balance as
  // it was.
  if (to !== null) lamports.set(to, (lamports.get(to) ?? 0n) + amount)
}

/**
 * Carries out one instruction on the working copy. Each condition names the program before it
 * reads `data`; the other way round, a failed test would use up bytes that a later branch needs.
 */
function run(
  accounts: Accounts,
  { program, accounts: [a = '', b = '', c = '', d = ''], data }: Instruction,
  { payer, writable }: { payer: string; writable: readonly string[] },
): void {
  const { usdc } = accounts
  if (program === SYSTEM_PROGRAM && data.little(4) === 2n) {
    // The payer is the one signer, so lamports can leave no other account.
    if (a !== payer || !writable.includes(b))
      refuse('Cross-program invocation with unauthorized signer or writable account')
    move(accounts, a, b, data.little(8))
    return
  }
  if (program === ATA_PROGRAM && data.byte() === 1) {
    if (b !== associatedTokenAccount(c) || d !== USDC_SOL) refuse('Provided seeds do not result in a valid address')
    // Creating an account that exists is no error: it keeps its units, and no rent is charged.
    if (usdc.has(b)) return
    // The rent comes from the payer and is not recorded as lamports of the new account.
    move(accounts, payer, null, TOKEN_RENT)
    usdc.set(b, { owner: c, units: 0n })
    return
  }
  if (program === TOKEN_PROGRAM && data.byte() === 12) {
    const from = usdc.get(a)
    const to = usdc.get(c)
    // Must be read before the decimals byte in the next condition, which follows it in the data.
    // USDC has 6 decimals.
    const amount = data.little(8)
    if (!from || !to || b !== USDC_SOL || data.byte() !== 6) refuse('invalid account data for instruction')
    // The named owner must hold the source account and also be the payer, whose signature was
    // verified.
    if (from.owner !== d || d !== payer) refuse('owner does not match')
    if (from.units < amount) refuse('Error processing Instruction 1: custom program error: 0x1')
    usdc.set(a, { ...from, units: from.units - amount })
    usdc.set(c, { ...to, units: to.units + amount })
    return
  }
  refuse('Unsupported program id')
}
