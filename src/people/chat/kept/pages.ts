// Stores the reader's answers on this device, so that chats can be read without a connection. The copies are encrypted,
// and don't reveal which rooms there are.
import { toHex, utf8 } from '#common/bytes.ts'
import { later, unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson, pick } from '#common/json.ts'
import type { Json } from '../ask.ts'
import { chatGeneration, chatOwner, whenForgotten } from '../whose.ts'
import { keptStore } from './store.ts'

const PAGES_MAX = 300
const MEMORY_MAX = 150
const FLUSH_MS = 2_000
const MESSAGES_MAX = 200

interface Page {
  /** Unix seconds. */
  at: number
  v: Json
}

/** The copies in memory, by path, in the order in which they were added. */
const pages = new Map<string, Page>()
const changed = new Set<string>()
let salt: Promise<string | null> | null = null
let cancelFlush: (() => void) | null = null

whenForgotten(() => {
  pages.clear()
  changed.clear()
  salt = null
  cancelFlush?.()
  cancelFlush = null
})

function saltOfWallet(): Promise<string | null> {
  if (salt) return salt
  const { varnokKept } = window.quenrix.wallet
  const asked = varnokKept
    ? varnokKept('salt').then(
        (text) => (/^[0-9a-f]{64}$/.test(text) ? text : null),
        () => {
          if (salt === asked) salt = null
          return null
        },
      )
    : Promise.resolve(null)
  salt = asked
  return asked
}

async function keyOf(path: string): Promise<string | null> {
  const known = await saltOfWallet()
  return known && toHex(sha256(utf8(`${known}\n${path}`)))
}

const isJson = (value: unknown): value is Json => typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Reads the path to a room's messages. `base` is that path without its query: all messages of a room are stored
 * together under it. For any other path, `base` is the whole path.
 */
function readPath(path: string): { base: string; isRoom: boolean; query?: 'after' | 'before'; id: number } {
  const [, segment, query, id] = /^\/chat\/([^/?]+)\/messages(?:\?(after|before)=(\d{1,12}))?$/.exec(path) ?? []
  if (!segment) return { base: path, isRoom: false, id: 0 }
  const base = `/chat/${segment}/messages`
  return query === 'after' || query === 'before'
    ? { base, isRoom: true, query, id: Number(id) }
    : { base, isRoom: true, id: 0 }
}

function remember(path: string, page: Page): void {
  pages.delete(path)
  pages.set(path, page)
  for (const oldest of pages.keys()) {
    if (pages.size <= MEMORY_MAX) return
    pages.delete(oldest)
  }
}

function keep(path: string, v: Json): void {
  remember(path, { at: unixNow(), v })
  changed.add(path)
  cancelFlush ??= later(FLUSH_MS, () => void flushKeptPages())
}

async function readKeptPage(path: string): Promise<Page | null> {
  await chatOwner()
  const known = pages.get(path)
  if (known) return known
  const generation = chatGeneration()
  try {
    const k = await keyOf(path)
    const stored = k && (await keptStore().get(k))
    if (!stored) return null
    const opened = parseJson(await window.quenrix.wallet.varnokKept('open', stored.box))
    const v = pick(opened, 'v')
    if (pick(opened, 'p') !== path || !isJson(v) || generation !== chatGeneration()) return null
    const page = { at: Number(pick(opened, 'at')) || stored.at, v }
    // The network may have answered in the meantime. Its answer is newer than this copy.
    if (!pages.has(path)) remember(path, page)
    return pages.get(path) ?? page
  } catch {
    // Treat an unreadable copy as missing.
    return null
  }
}

const lastOf = (list: unknown): unknown => (Array.isArray(list) ? list.slice(-MESSAGES_MAX) : list)

/**
 * Adds new messages to the stored ones, and replaces older versions of the same messages. Returns null if the answer
 * has no list of messages, or if there may be a gap between the stored messages and the new ones.
 */
function joined(kept: Json, { messages, pins }: Json, after: number): Json | null {
  if (!Array.isArray(messages)) return null
  const ids = new Set(messages.map((message) => String(pick(message, 'id'))))
  const before = Array.isArray(kept.messages) ? kept.messages : []
  // Don't store a page with a gap: it would look complete.
  if (after > 0 && !before.some((message) => Number(pick(message, 'id')) >= after)) return null
  const old = before.filter((message) => !ids.has(String(pick(message, 'id'))))
  return { ...kept, messages: lastOf([...old, ...messages]), ...(pins !== undefined && { pins }) }
}

/**
 * Stores an answer. Leaves out pages of older messages, and new messages if there may be a gap before them. Drops the
 * answer if `asker`, the identity that asked for it, is no longer the active one. Never throws.
 */
export async function keepChatAnswer(path: string, answer: Json, asker: string): Promise<void> {
  if ((await chatOwner()) !== asker) return
  const { base, isRoom, query, id } = readPath(path)
  if (query === 'before') return
  if (query !== 'after') {
    const { messages, sealed } = answer
    const cut = {
      ...answer,
      ...(messages ? { messages: lastOf(messages) } : {}),
      ...(sealed ? { sealed: lastOf(sealed) } : {}),
    }
    return keep(base, isRoom ? cut : answer)
  }
  const generation = chatGeneration()
  const kept = await readKeptPage(base)
  const page = kept && joined(kept.v, answer, id)
  if (page && generation === chatGeneration()) keep(base, page)
}

/** Returns the stored copy of an answer, or null. `kept` is the Unix time when it was stored. */
export async function keptAnswerFor(path: string): Promise<Json | null> {
  const { base, query, id } = readPath(path)
  const page = await readKeptPage(base)
  if (!page) return null
  const { messages } = page.v
  if (!query || !Array.isArray(messages)) return { ...page.v, kept: page.at }
  const wanted = messages.filter((message) => {
    const own = Number(pick(message, 'id'))
    return query === 'after' ? own > id : own < id
  })
  return { ...page.v, messages: wanted, kept: page.at }
}

/**
 * Encrypts and stores all changed pages, and returns how many. This also happens by itself, two seconds after a change.
 */
export async function flushKeptPages(): Promise<number> {
  cancelFlush?.()
  cancelFlush = null
  const generation = chatGeneration()
  let written = 0
  for (const path of [...changed]) {
    changed.delete(path)
    const page = pages.get(path)
    try {
      const k = page && (await keyOf(path))
      if (generation !== chatGeneration()) return written
      if (!k) continue
      const box = await window.quenrix.wallet.varnokKept('seal', JSON.stringify({ p: path, ...page }))
      if (generation !== chatGeneration()) return written
      await keptStore().put({ k, at: page.at, box })
      written++
    } catch {
      // The page could not be encrypted or stored. The device keeps its older copy, if there is one.
    }
  }
  await dropOldest().catch(() => {})
  return written
}

async function dropOldest(): Promise<void> {
  const store = keptStore()
  const all = (await store.all()).sort((a, b) => b.at - a.at)
  for (const { k } of all.slice(PAGES_MAX)) await store.del(k)
}
