// Keeps the browser's history and bookmarks on this device, and the names that the user gave to addresses.
import { now } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { listOf, number, type Read, readAs, record, text } from '#common/shape.ts'
import { keepChoice, readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const HISTORY = 'quenrix.browser.history'
const MARKS = 'quenrix.browser.bookmarks'
const NAMES = 'quenrix.browser.names'
const HISTORY_MAX = 300
/**
 * The longest address in the history, in characters. Pages choose their own addresses: long ones could fill the
 * device's storage, and the wallet needs free space to pay.
 */
const ADDRESS_MAX = 2_000
const TITLE_MAX = 200

const Visit = record({ url: text, title: text, at: number })
/** A page and when it was opened or marked, in milliseconds. */
export type Visit = Read<typeof Visit>

const KEPT = /^(?:https?:\/\/|chain:)/i
const VYK = /^[a-z0-9-]+\.vyk(?:\/|$)/i

const listAt = (key: string): Visit[] => readAs(listOf(Visit), readStoredJson(key)) ?? []

/** Saves the history. If the device has no room for it, the old one stays, and the user is not told. */
function keepVisits(visits: readonly Visit[]): void {
  writeStoredJson(HISTORY, visits)
  announce('quenrix:book')
}

function keep(key: string, value: object): void {
  keepChoice(key, value)
  announce('quenrix:book')
}

/** Returns the pages that were opened, newest first. Each page is listed once. */
export const browserHistory = (): Visit[] => listAt(HISTORY)

/**
 * Adds a page of the web, of a `.vyk` name or of the chain to the history. Never adds a `.void` site, since anybody who
 * knows its address can read it.
 */
export function addToHistory(url: string, title: string): void {
  if (url.length > ADDRESS_MAX || (!KEPT.test(url) && !VYK.test(url))) return
  const others = browserHistory().filter((visit) => visit.url !== url)
  keepVisits([{ url, title: (title || url).slice(0, TITLE_MAX), at: now() }, ...others].slice(0, HISTORY_MAX))
}

export const clearHistory = (): void => keepVisits([])

/** Returns the bookmarks, oldest first. */
export const bookmarks = (): Visit[] => listAt(MARKS)

/** Bookmarks a page, or removes its bookmark. */
export function toggleBookmark(url: string, title: string): void {
  const marks = bookmarks()
  const others = marks.filter((mark) => mark.url !== url)
  keep(MARKS, others.length < marks.length ? others : [...marks, { url, title: title || url, at: now() }])
}

function names(): Map<string, string> {
  const stored = readStoredJson(NAMES)
  const pairs = typeof stored === 'object' && stored !== null ? Object.entries(stored) : []
  return new Map(pairs.filter((pair): pair is [string, string] => typeof pair[1] === 'string'))
}

/** What the user calls an address, or null. */
export const siteNickname = (address: string): string | null => names().get(address) ?? null

/** Gives an address a name of the user's own; an empty name removes it. */
export function nameSite(address: string, name: string): void {
  const all = names()
  if (name.trim()) all.set(address, name.trim().slice(0, 60))
  else all.delete(address)
  keep(NAMES, Object.fromEntries(all))
}
