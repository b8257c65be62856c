// Names what an action moves, in the question to the user. The names come from strangers, so they have to be cleaned.
import { addressOfHash } from '#chain/keys/address.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { parseSigilScript, type SigilMetadata } from '#chain/sigils/script.ts'
import { parseBsv21 } from '#chain/tokens/read-token.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { normaliseOutpoint } from '#chain/tx/outpoint.ts'
import { fromHex } from '#common/bytes.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { cleanText } from '../clean-text.ts'
import type { NamedInputs, NamedOutput } from './named-inputs.ts'
import type { ActionOutput } from './request.ts'

const NAME_LENGTH = 60
const RECEIVERS_SHOWN = 3

const hashOf = (script: string): string | null => plainKeyOwnerOf(script)

/**
 * Returns everybody who may own a Sigil after the payment, strangers first. If several outputs have the Sigil's lock,
 * nothing tells which of them is the real one.
 */
export function nextOwners(
  wallet: MasterWallet,
  lock: string,
  outputs: readonly Pick<ActionOutput, 'lockingScript'>[],
): string[] {
  const owners = outputs.flatMap(({ lockingScript }) => {
    const sigil = parseSigilScript(lockingScript)
    return sigil?.issuer === lock ? [sigil.ownerHash160] : []
  })
  const isStranger = (owner: string) => !wallet.holdsKeyFor(owner)
  return [...new Set(owners)].sort((a, b) => Number(isStranger(b)) - Number(isStranger(a)))
}

/** The addresses of the owners, joined with "or". */
export const inAddresses = (owners: readonly string[]): string =>
  owners.map((owner) => addressOfHash(fromHex(owner))).join(' or ')

/** "Taco" and 12 → "Taco #12". */
export function withNumber(name: string, number: unknown): string {
  const isNumber = typeof number === 'number' && Number.isSafeInteger(number) && number >= 0
  return isNumber && !name.includes(`#${number}`) ? `${name} #${number}` : name
}

const sigilLabel = ({ name, title, number }: SigilMetadata): string =>
  withNumber(cleanText(name, NAME_LENGTH) || cleanText(title, NAME_LENGTH) || 'a Sigil', number)

const inBrackets = (one: string, several: string, things: readonly string[]): string =>
  things.length === 0 ? '' : ` (${things.length === 1 ? one : several} ${things.join('; ')})`

/** Sigils of the user that the action spends. */
function sigilText(
  wallet: MasterWallet,
  own: readonly NamedOutput[],
  held: readonly SigilAsset[],
  outputs: readonly ActionOutput[],
): string {
  const moved = own.flatMap(({ outpoint, script }) => {
    const sigil = parseSigilScript(script)
    if (!sigil) return []
    const known = held.find((one) => normaliseOutpoint(one.outpoint) === outpoint)
    const name = cleanText(known?.name, NAME_LENGTH) || sigilLabel(sigil.metadata)
    const next = nextOwners(wallet, sigil.issuer, outputs)
    return [next.length > 0 ? `${name} to ${inAddresses(next)}` : `${name}, which no output carries on as a Sigil`]
  })
  return inBrackets('the Sigil', 'the Sigils', moved)
}

/** Sigils that the app unlocks itself, for example in a swap. */
function itemsText(wallet: MasterWallet, brought: readonly NamedOutput[], outputs: readonly ActionOutput[]): string {
  const items = brought.flatMap(({ script }) => {
    const sigil = parseSigilScript(script)
    if (!sigil) return []
    const label = sigilLabel(sigil.metadata)
    const next = nextOwners(wallet, sigil.issuer, outputs)
    const [first] = next
    if (first === undefined) return [`${label}, which no output carries on as a Sigil`]
    if (wallet.holdsKeyFor(first)) return [`${label}, which comes to your address ${inAddresses(next)}`]
    const strangers = next.filter((owner) => !wallet.holdsKeyFor(owner))
    return [`${label}, which goes to ${inAddresses(strangers)}, not an address of this wallet`]
  })
  return items.length === 0 ? '' : ` (the app unlocks ${items.join('; ')})`
}

/** Tokens of the user that the action spends, including those they have for sale. */
function tokensText(wallet: MasterWallet, own: readonly NamedOutput[], outputs: readonly ActionOutput[]): string {
  const amounts = new Map<string, bigint>()
  for (const { outpoint, script } of own) {
    const token = parseBsv21(script, outpoint)
    if (token?.id) amounts.set(token.id, (amounts.get(token.id) ?? 0n) + BigInt(token.amt))
  }
  if (amounts.size === 0) return ''
  const known = wallet.state().tokens
  const things = [...amounts].map(([id, amount]) => {
    const row = known.find((token) => token.id === id)
    const symbol = cleanText(row?.symbol, NAME_LENGTH) || `of coin ${id.slice(0, 8)}`
    return `${formatTokenAmount(amount, row?.decimals)} ${symbol}`
  })
  const back = outputs.reduce(
    (sum, { lockingScript, satoshis }) => sum + (isOurs(wallet, lockingScript) ? satoshis : 0),
    0,
  )
  const verb = things.length === 1 ? 'leaves' : 'leave'
  return ` (${things.join(' and ')} of yours ${verb} this wallet${back > 0 ? `, and ${back} satoshis come back to it` : ''})`
}

function isOurs(wallet: MasterWallet, script: string): boolean {
  const address = script.length === 50 ? addressOfP2pkh(fromHex(script)) : null
  return address !== null && wallet.lookupKey(address) !== undefined && wallet.holdsKeyFor(hashOf(script) ?? '')
}

/** Everything else of the user's that is not money: ordinals, listings, and outputs that nobody could name. */
function piecesText(wallet: MasterWallet, own: readonly NamedOutput[]): string {
  const things = own.flatMap(({ outpoint, script, satoshis }) => {
    if (parseSigilScript(script) || parseBsv21(script)) return []
    const piece = wallet.ordinals.find((one) => normaliseOutpoint(one.outpoint) === outpoint)
    const name = cleanText(piece?.name, NAME_LENGTH)
    if (name) return [`"${name}"`]
    const kind = piece ? 'an ordinal' : hashOf(script) ? 'an output' : 'a listing'
    return [`${kind} of ${satoshis} satoshis at ${shortMiddle(outpoint)}`]
  })
  return things.length === 0 ? '' : ` (it moves ${things.join('; ')} of yours)`
}

/** Names the Sigils, tokens and other pieces that the payment moves. */
export function thingsMoved(
  wallet: MasterWallet,
  { ownPieces, brought }: Pick<NamedInputs, 'ownPieces' | 'brought'>,
  outputs: readonly ActionOutput[],
  sourceIds: readonly string[],
): string {
  return [
    sigilText(wallet, ownPieces, wallet.heldSigils(sourceIds), outputs),
    itemsText(wallet, brought, outputs),
    tokensText(wallet, ownPieces, outputs),
    piecesText(wallet, ownPieces),
  ].join('')
}

/** Who is paid, largest sum first: " to 1Boat…", or "" if nobody but the user is paid. */
export function receiversText(wallet: MasterWallet, outputs: readonly ActionOutput[]): string {
  const sums = new Map<string, number>()
  for (const { satoshis, lockingScript } of outputs) {
    if (satoshis === 0 || isOurs(wallet, lockingScript)) continue
    const name = receiverOf(lockingScript)
    sums.set(name, (sums.get(name) ?? 0) + satoshis)
  }
  const names = [...sums].sort(([, a], [, b]) => b - a).map(([name]) => name)
  const shown = names.slice(0, RECEIVERS_SHOWN)
  const more = names.length - shown.length
  if (shown.length === 0) return ''
  return ` to ${shown.join(', ')}${more > 0 ? ` and ${more} more` : ''}`
}

function receiverOf(script: string): string {
  const owner = parseSigilScript(script)?.ownerHash160 ?? hashOf(script)
  return owner ? addressOfHash(fromHex(owner)) : 'a script of the page'
}
