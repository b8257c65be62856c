import { pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import type { SolanaKey } from '../keys/chain-keys.ts'
import { call, callEach, type RpcNetwork, submit, turnedAway } from '../send/json-rpc.ts'
import type { Plan, Sender } from '../send/sender.ts'
import { solanaAddressBytes } from './address.ts'
import { type SignedSolana, signMessage } from './message.ts'

export const solana: RpcNetwork = {
  name: 'Solana',
  endpoints: () => hosts.solana,
  // The second of these codes means that a node keeps no history.
  busy: [-32005, -32011, -32603],
}

export const confirmed = { commitment: 'confirmed' }

/** Lamports at an address. */
export async function solBalance(address: string): Promise<bigint> {
  return lamportsIn(pick(await call(solana, 'getBalance', [address, confirmed]), 'value'))
}

export function lamportsIn(value: unknown): bigint {
  if (typeof value !== 'number' || !Number.isInteger(value) || value < 0)
    throw new Failure('busy', 'Solana did not say what that address holds. Try again in a minute.')
  return BigInt(value)
}

/** A signed transaction, and the last block that may take it, about a minute after it was signed. */
export interface DatedSolana extends SignedSolana {
  lastBlock: number
}

/** Signs the message that `messageAt` makes with a recent blockhash. */
export async function signSolana(key: SolanaKey, messageAt: (blockhash: string) => Uint8Array): Promise<DatedSolana> {
  const latest = pick(await call(solana, 'getLatestBlockhash', [confirmed]), 'value')
  const blockhash = pick(latest, 'blockhash')
  const lastBlock = pick(latest, 'lastValidBlockHeight')
  if (typeof blockhash !== 'string' || !solanaAddressBytes(blockhash) || typeof lastBlock !== 'number')
    throw new Failure('busy', 'Solana did not give a blockhash. Try again in a minute.')
  return { ...signMessage(key, messageAt(blockhash)), lastBlock }
}

/**
 * The words of a node that is a few blocks behind, and does not know the newest blockhash yet. The payment can be sent
 * again a little later.
 */
const IS_BEHIND = /blockhash not found/i

const LOOK_MS = 2_000
/** How many times to look for a transaction. By then, the last block that may take the transaction is final. */
const LOOKS_MAX = 90
/** A look that fails counts as this many, because it may have taken long. */
const SILENT_LOOKS = 10

/**
 * Hands the transaction over again and again, until a block has it or no block can take it any more. Gives up after
 * `LOOKS_MAX` looks. Nodes only pass transactions on, and drop many when the chain is busy. This is safe: the chain
 * takes the same transaction only once.
 */
export async function postSolana(signed: DatedSolana): Promise<string> {
  /** Whether all nodes have turned the transaction away unread so far. */
  let isUnread = true
  const give = async () => {
    const failure = await handOver(signed).catch((error: unknown) => error)
    isUnread &&= codeOf(failure) === 'busy'
    if (failure) throw failure
  }
  await give().catch((error: unknown) => {
    if (codeOf(error) === 'refused' && !IS_BEHIND.test(messageOf(error))) throw error
  })
  let looks = 0
  while (looks < LOOKS_MAX) {
    const found = await lookFor(signed).catch(() => undefined)
    looks += found ? 1 : SILENT_LOOKS
    const status = found?.status
    // Don't count the state "processed": the chain may still drop that block, and a later one may take the transaction.
    if (['confirmed', 'finalized'].includes(String(pick(status, 'confirmationStatus')))) {
      if (pick(status, 'err')) throw new Failure('refused', 'it failed there, and only the fee is gone.')
      return signed.signature
    }
    if (found?.status === null) {
      if (found.isOver)
        throw new Failure('refused', 'no block had room for it in time, so nothing was sent. Try again.')
      await give().catch(() => {})
    }
    await pause(LOOK_MS)
  }
  throw isUnread ? turnedAway(solana) : new Failure('outcome-unknown', 'Solana did not say what became of it.')
}

const handOver = ({ base64 }: SignedSolana): Promise<void> =>
  submit(solana, 'sendTransaction', [base64, { encoding: 'base64', preflightCommitment: 'confirmed', maxRetries: 5 }])

interface Found {
  /** The transaction's status; null if no node that was asked has the transaction. */
  status: unknown
  /** Whether every node that answered has seen all the blocks that could take the transaction. */
  isOver: boolean
}

/**
 * For this many blocks after the last one that could take a transaction, every node still knows what became of it: even
 * nodes without any history remember 300 blocks, and only 150 blocks in a row can take a transaction.
 */
const KNOWN_FOR = 100

const statusIn = (answer: unknown): unknown => pick(answer, 'value', 0)

/**
 * Joins the nodes' answers into one status. The transaction only counts as failed if no node says that it went through.
 * null if no node has it.
 */
function statusOf(answers: readonly unknown[]): unknown {
  const known = answers.map(statusIn).filter(Boolean)
  return known.find((status) => !pick(status, 'err')) ?? known[0] ?? null
}

/**
 * What the chain knows of a transaction. Asks all nodes before the transaction counts as lost: a single node may have
 * forgotten it, and the payer would pay twice. Searches older blocks only if necessary, because some nodes keep none.
 */
async function lookFor({ signature, lastBlock }: DatedSolana): Promise<Found> {
  const question = (searchTransactionHistory: boolean) => [[signature], { searchTransactionHistory }]
  const askAll = async (searchesHistory: boolean) => {
    const answers = await callEach(solana, 'getSignatureStatuses', question(searchesHistory))
    const sound = answers.filter((answer) => statusIn(answer) !== undefined)
    if (sound.length === 0) throw new Failure('busy', 'Solana did not say what became of it.')
    return sound
  }
  const first = await call(solana, 'getSignatureStatuses', question(false)).catch(() => undefined)
  const isUnsure = statusIn(first) === undefined || pick(statusIn(first), 'err')
  const status = statusOf(isUnsure ? await askAll(false) : [first])
  const end = status === null ? await endAfter(lastBlock) : null
  if (end === null) return { status, isOver: false }
  const last = await askAll(end.blocksSince > KNOWN_FOR)
  return {
    status: statusOf(last),
    isOver: last.every((answer) => Number(pick(answer, 'context', 'slot')) >= end.slot),
  }
}

interface End {
  slot: number
  blocksSince: number
}

/** The newest final block, if it comes after the last one that may take the transaction; else null. */
async function endAfter(lastBlock: number): Promise<End | null> {
  const last = await call(solana, 'getEpochInfo', [{ commitment: 'finalized' }])
  const height = pick(last, 'blockHeight')
  const slot = pick(last, 'absoluteSlot')
  if (typeof height !== 'number' || typeof slot !== 'number')
    throw new Failure('busy', 'Solana did not name its last block. Try again in a minute.')
  return height > lastBlock ? { slot, blocksSince: height - lastBlock } : null
}

/**
 * Whether a block has the payment, and it did not fail there. The status "processed" does not count: the chain may
 * still drop that block. If the payment already counted as made, nobody would send it again.
 */
const isMade = (status: unknown): boolean =>
  Boolean(status) && !pick(status, 'err') && pick(status, 'confirmationStatus') !== 'processed'

/** The signature if the chain has the transaction and it did not fail there, else null. */
async function findSolana(signed: DatedSolana): Promise<string | null> {
  const { status } = await lookFor(signed)
  return isMade(status) ? signed.signature : null
}

/**
 * Finds a transaction by its signature alone, even long afterwards. Asks every node: most only know the last minutes,
 * and one may be behind.
 */
async function findMadeSolana(signature: string): Promise<string | null> {
  const ask = (searchTransactionHistory: boolean) =>
    callEach(solana, 'getSignatureStatuses', [[signature], { searchTransactionHistory }])
  const status = statusOf((await Promise.all([ask(false), ask(true)])).flat())
  return isMade(status) ? signature : null
}

type HandingOver = Pick<Sender<SolanaKey, Plan, DatedSolana>, 'takes' | 'post' | 'find' | 'traceOf' | 'findMade'>

/** How a signed payment is handed over and found again. This is the same for SOL and USDC. */
export const handingOver: HandingOver = {
  // Two equal payments that are signed with the same blockhash are one and the same transaction.
  takes: ({ signature }) => [signature],
  post: postSolana,
  find: findSolana,
  traceOf: ({ signature }) => signature,
  findMade: findMadeSolana,
}
