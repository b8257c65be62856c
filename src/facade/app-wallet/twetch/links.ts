// The Twetch accounts that are linked to the identity: those that the reader lists, and those that only this wallet has
// noted so far.

import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { pick } from '#common/json.ts'
import type { NotedTwetchLink, TwetchLink } from '#common/types/app-wallet.ts'
import { readerBases } from '#reader/reader.ts'
import type { PageArgs } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'

const LINKS_KEPT = 50
const NAME_LENGTH = 64

function parseTwetchLink(raw: unknown): TwetchLink | null {
  const user = pick(raw, 'user')
  const t = pick(raw, 't')
  const txid = pick(raw, 'txid')
  const name = pick(raw, 'name')
  if (typeof user !== 'number' || !Number.isSafeInteger(user) || user < 1) return null
  if (typeof t !== 'number' || !Number.isFinite(t) || typeof txid !== 'string' || !/^[0-9a-f]{64}$/i.test(txid))
    return null
  const address = (field: string) => {
    const text = pick(raw, field)
    return looksLikeAddress(text) ? text : null
  }
  return {
    user,
    name: typeof name === 'string' ? name.slice(0, NAME_LENGTH) : null,
    account: address('account'),
    nft: address('nft'),
    t: Math.floor(t),
    txid: txid.toLowerCase(),
    via: pick(raw, 'via') === 'payment' ? 'payment' : 'keys',
  }
}

/** Remembers that an account was linked or unlinked, because the reader may not know it yet. */
export async function noteTwetchLink(app: AppWalletState, raw: unknown): Promise<void> {
  const link = parseTwetchLink(raw)
  if (!link) return
  const { name: _, ...noted } = link
  const note: NotedTwetchLink = { identity: app.identity, ...noted, ...(pick(raw, 'un') ? { un: true } : {}) }
  app.storage.twetchLinks = [note, ...(app.storage.twetchLinks ?? [])].slice(0, LINKS_KEPT)
  app.onChange()
}

export async function getTwetchLink(app: AppWalletState, _: PageArgs, originator: string) {
  await app.permissions.require({
    originator,
    action: 'identity',
    reason: `${originator} wants to know which Twetch accounts are linked to your Quenrix identity. A link is public on chain: Quenrix tells it each account's number, how it was linked, and the transaction that says so.`,
  })
  const { identity } = app
  const listed = await listedLinks(app, identity)
  const notes = latestNotes(app.storage.twetchLinks ?? [], identity)
  const undone = ({ user, t }: TwetchLink) => {
    const note = notes.get(user)
    return note?.un === true && note.t >= t
  }
  const links = listed.filter((link) => !undone(link)).map((link) => ({ ...link, counted: true }))
  const known = new Set(links.map(({ user }) => user))
  for (const { identity: _, un, ...link } of notes.values())
    if (!un && !known.has(link.user)) links.push({ ...link, name: null, counted: false })
  return { identity, links }
}

/** The latest note for each account. If two are from the same second, the one that was noted first counts. */
function latestNotes(notes: readonly NotedTwetchLink[], identity: string): Map<number, NotedTwetchLink> {
  const latest = new Map<number, NotedTwetchLink>()
  for (const note of notes.toReversed()) {
    const before = latest.get(note.user)
    if (note.identity === identity && (!before || note.t > before.t)) latest.set(note.user, note)
  }
  return latest
}

/** Returns the links that the reader lists. If one of the reader's hosts does not work, asks the next one. */
async function listedLinks({ fetchFn }: AppWalletState, identity: string): Promise<TwetchLink[]> {
  for (const base of readerBases()) {
    const answer = await fetchFn(`${base}/api/twetch/links/${encodeURIComponent(identity)}`).catch(() => null)
    if (!answer || answer.status >= 500) continue
    const links = answer.ok ? pick(await answer.json().catch(() => null), 'links') : null
    return Array.isArray(links) ? links.flatMap((link) => parseTwetchLink(link) ?? []) : []
  }
  return []
}
