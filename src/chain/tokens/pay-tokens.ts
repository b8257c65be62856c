// Makes tokens, sends them, and pays the indexer to follow them.
import { Transaction } from '@bsv/sdk'
import { toHex } from '#common/bytes.ts'
import { pause } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { mapLimited } from '#common/map-limited.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import type { IndexingPaid } from '#common/types/facade-assets.ts'
import type { OnSigned, ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { normaliseOutpoint, splitOutpoint } from '../tx/outpoint.ts'
import type { IdentityWallet, OwnedInput, TokenWallet } from '../wallet.ts'
import { askTokenIndex, identityAddressOf, planPayment } from './held-tokens.ts'
import type { TokenOutput } from './plan-send.ts'
import { type ParsedToken, parseBsv21 } from './read-token.ts'
import { deployMintScript, type NewToken, transferScript } from './write-token.ts'

const INDEXING_MIN_SATS = 1_000
const READ_AT_ONCE = 4

/** An output for tokens: it holds 1 satoshi. */
export const tokenOutput = (lockingScript: string): ScriptOutput => ({ lockingScript, satoshis: 1 })

/** The output that brings tokens to the wallet's identity address. */
export const tokensHome = (wallet: IdentityWallet, id: string, amt: string): ScriptOutput =>
  tokenOutput(transferScript(identityAddressOf(wallet), id, amt))

/** What is left of the tokens that a payment spends: one output, or none. */
export const tokenChange = (wallet: IdentityWallet, id: string, change: string): ScriptOutput[] =>
  change === '0' ? [] : [tokensHome(wallet, id, change)]

interface Parented {
  input: OwnedInput
  token: ParsedToken | null
}

/**
 * Reads the token in an output; null if there is none. Also returns the input with the transaction that made the
 * output, which a payment needs. `parents` keeps these transactions by txid, so that each is read only once, even if it
 * made hundreds of the outputs.
 */
export async function tokenAt(
  { woc }: TokenWallet,
  input: OwnedInput,
  parents = new Map<string, Promise<Transaction>>(),
): Promise<Parented> {
  const { txid, vout } = splitOutpoint(input.outpoint)
  const read = async () =>
    input.parent?.id('hex') === txid ? input.parent : Transaction.fromHex(await woc.rawTx(txid))
  const reading = parents.get(txid) ?? read()
  parents.set(txid, reading)
  const parent = await reading
  const script = parent.outputs[vout]?.lockingScript.toUint8Array()
  return { input: { ...input, parent }, token: script ? parseBsv21(script, `${txid}_${vout}`) : null }
}

/**
 * Pays the outputs with the inputs. Throws unless both hold exactly the same tokens, according to the transactions
 * themselves: otherwise, tokens would be lost.
 */
export async function payWithTokens(
  wallet: TokenWallet,
  outputs: readonly ScriptOutput[],
  inputs: readonly OwnedInput[],
  onSigned?: OnSigned,
): Promise<ScriptPayment> {
  // An output that is named twice is spent once.
  const named = new Map(inputs.map((input) => [normaliseOutpoint(input.outpoint).toLowerCase(), input]))
  const txids = [...new Set([...named.keys()].map((outpoint) => splitOutpoint(outpoint).txid))]
  if (txids.length > READ_AT_ONCE) await wallet.woc.rawTxsBulk(txids)
  const parents = new Map<string, Promise<Transaction>>()
  const spent = await mapLimited([...named.values()], READ_AT_ONCE, (input) => tokenAt(wallet, input, parents))
  const made = outputs.map(({ lockingScript }) => parseBsv21(lockingScript))
  const sums = new Map<string | null, bigint>()
  const add = (token: ParsedToken | null, sign: bigint) => {
    if (token) sums.set(token.id, (sums.get(token.id) ?? 0n) + sign * BigInt(token.amt))
  }
  for (const { token } of spent) add(token, 1n)
  for (const token of made) add(token, -1n)
  if ([...sums.values()].some((left) => left !== 0n))
    throw new Failure(
      'refused',
      'The token index and the chain do not agree on these tokens, so nothing was sent: they would have been lost. Try again in a few minutes.',
    )
  return wallet.sendToScripts(outputs, { inputs: spent.map(({ input }) => input), onSigned })
}

export const asInputs = (outpoints: readonly string[]): OwnedInput[] => outpoints.map((outpoint) => ({ outpoint }))

/** Makes a token, and sends the whole supply to the identity address. */
export async function launchTokenFor(wallet: TokenWallet, token: NewToken): Promise<{ id: string; txid: string }> {
  const { txid } = await wallet.sendToScripts([tokenOutput(deployMintScript(identityAddressOf(wallet), token))])
  return { id: `${txid}_0`, txid }
}

/**
 * Throws if `dec`, the number of decimals that the wallet assumed, is not the token's own. The wallet has it from an
 * index, and a wrong one would send a very different amount.
 */
export async function checkDecimals(wallet: TokenWallet, id: string, dec: number | undefined): Promise<void> {
  if (dec === undefined) return
  const { token } = await tokenAt(wallet, { outpoint: id })
  if (token?.op === 'deploy+mint' && decimalsIn(token.dec) !== dec)
    throw new Failure(
      'refused',
      'The token index has the wrong decimals for this token, so the amount may not be what you mean. Nothing was sent.',
    )
}

export interface TokenSend {
  id: string
  amt: string
  /** How many decimals the wallet assumed when it read the amount that the user typed. */
  dec?: number
  to: string
  /** The outputs to choose from; by default, all that the wallet holds. */
  held?: readonly TokenOutput[]
  onSigned?: OnSigned
}

/** The outputs and inputs of a payment that sends tokens to somebody. */
export async function tokenSend(
  wallet: TokenWallet,
  { id, amt, dec, to, held }: TokenSend,
): Promise<{ outputs: ScriptOutput[]; inputs: OwnedInput[] }> {
  const { use, change } = await planPayment(wallet, { id, amt, held })
  await checkDecimals(wallet, id, dec)
  const outputs = [tokenOutput(transferScript(to, id, amt)), ...tokenChange(wallet, id, change)]
  return { outputs, inputs: asInputs(use) }
}

export async function sendTokenFor(wallet: TokenWallet, request: TokenSend): Promise<ScriptPayment> {
  const { outputs, inputs } = await tokenSend(wallet, request)
  return payWithTokens(wallet, outputs, inputs, request.onSigned)
}

/**
 * The address at which the indexer is paid for a token. A new token has none for some seconds, so this asks up to
 * `tries` times.
 */
export async function tokenFundAddressOf(tokenId: string, { tries = 10, waitMs = 3_000 } = {}): Promise<string> {
  for (let tried = 1; ; tried++) {
    const answer = await askTokenIndex(`/bsv20/id/${tokenId}`).catch(() => null)
    const address = answer?.ok ? pick(await answer.json().catch(() => null), 'fundAddress') : null
    if (typeof address === 'string' && address) return address
    if (tried >= tries)
      throw new Failure(
        'busy',
        'The token indexer has not seen this token yet. Pay for its indexing again in a minute.',
      )
    await pause(waitMs)
  }
}

/** Pays the indexer to follow a token. */
export async function fundTokenIndexingFor(
  wallet: TokenWallet,
  { id, sats, waitMs = 3_000 }: { id: string; sats: number; waitMs?: number },
): Promise<IndexingPaid> {
  const satoshis = Math.floor(sats)
  if (!(satoshis >= INDEXING_MIN_SATS)) throw new Failure('invalid', 'Pay at least 1,000 sats for indexing.')
  const fundAddress = await tokenFundAddressOf(id, { waitMs })
  const outputs = [{ lockingScript: toHex(p2pkhScript(fundAddress)), satoshis }]
  const { txid, before } = await wallet.sendToScripts(outputs)
  return { txid, fundAddress, ...(before !== undefined && { before }) }
}
