// Tods are small apps that consist of a single HTML page, which opens in any browser. The page begins with a comment
// that describes the tod:
//
// <!-- tod {"name":"tea-timer","title":"Tea timer","glyph":"🍵","about":"three teas, three times"} -->
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson } from '#common/json.ts'
import { request } from '#common/request.ts'
import { count, like, listOf, or, orNull, readAs, record, text, words } from '#common/shape.ts'
import { readStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import { forgetTodValues } from './tod-values.ts'

export interface Tod {
  /** The name under which the tod is stored and opened: "tea-timer". */
  readonly name: string
  readonly title: string
  readonly glyph: string
  readonly about: string
  /** The HTML page. It begins with the comment that describes the tod, except in the workshop's drafts. */
  readonly page: string
}

export interface InstalledTod extends Omit<Tod, 'page'> {
  /** Unix seconds. */
  readonly installedAt: number
  /** The outpoint that the tod was installed from; null if it did not come from the chain. */
  readonly outpoint: string | null
}

const NAME = /^[a-z0-9][a-z0-9-]{0,30}$/
const HEAD = /^\uFEFF?\s*<!--\s*tod\s+(\{.*?\})\s*-->/s
const TOD_MAX = 1_000_000

const cut = (longest: number) => (value: string) => [...value.replace(/\s+/g, ' ').trim()].slice(0, longest).join('')
const title = cut(60)
const about = cut(160)
const glyph = cut(8)

const Head = record({ name: like(NAME), title: words, glyph: or(words, '◈'), about: or(text, '') })
const Entry = record({
  name: like(NAME),
  title: or(text, ''),
  glyph: or(words, '◈'),
  about: or(text, ''),
  installedAt: count,
  outpoint: orNull(text),
})

/** Reads a tod from its HTML page. If the page is not a tod, throws an error that the user can read. */
export function parseTod(source: string): Tod {
  if (source.length > TOD_MAX) throw new Failure('invalid', 'A small app is at most 1 MB.')
  const head = HEAD.exec(source)?.[1]
  if (!head) throw new Failure('invalid', 'That is not a small app: its first line does not name it.')
  const read = readAs(Head, parseJson(head))
  if (!read)
    throw new Failure('invalid', 'A small app needs a title, and a name of lowercase letters, digits and dashes.')
  return { name: read.name, title: title(read.title), glyph: glyph(read.glyph), about: about(read.about), page: source }
}

/** Returns the HTML page of a tod, with a new comment that describes it. */
export function writeTod({ page, ...head }: Tod): string {
  const said = JSON.stringify({ name: head.name, title: head.title, glyph: head.glyph, about: head.about })
  return `<!-- tod ${said.replaceAll('>', '\\u003e')} -->\n${page.replace(HEAD, '').trimStart()}`
}

/**
 * Loads the page of a tod. `place` is an outpoint on chain or a URL. Also returns the URL that the page was loaded
 * from.
 */
export async function fetchTodSource(place: string, reader = hosts.reader): Promise<{ text: string; from: string }> {
  const [, txid, vout] = /^([0-9a-f]{64})[_.i](\d+)$/i.exec(place.trim()) ?? []
  const from = txid ? `${reader}/api/content/${txid.toLowerCase()}_${vout}` : place.trim()
  const answer = await request(from)
  if (!answer.ok) throw new Failure('busy', `The small app could not be read: the network said ${answer.status}.`)
  return { text: await answer.text(), from }
}

const LIST = 'quenrix.tods'
const pageKey = (name: string) => `quenrix.tod.page.${name}`

/** The installed tods, each once. The stored list can contain a tod twice after it was joined with another device's. */
const entries = (): InstalledTod[] => {
  const all = readAs(listOf(Entry), readStoredJson(LIST)) ?? []
  return all.filter(({ name }, place) => all.findIndex((one) => one.name === name) === place)
}

const nameOf = ({ title, name }: InstalledTod) => title || name

/** The installed tods, sorted by title. */
export const listInstalledTods = (): InstalledTod[] =>
  entries().sort((a, b) => nameOf(a).localeCompare(nameOf(b)) || a.name.localeCompare(b.name))

/** The HTML page of the installed tod with this name; null if there is none. */
export const installedTodPage = (name: string): string | null => readStored(pageKey(name))

/**
 * Installs a tod. Refuses to replace a different tod with the same name, because the new one could read what the old
 * one has saved. Set `inItsPlace` to replace the old one all the same. Throws if the device is full.
 */
export function installTod({ page, ...tod }: Tod, outpoint: string | null = null, inItsPlace = false): void {
  if (!inItsPlace && entries().some((one) => one.name === tod.name && one.outpoint !== outpoint))
    throw new Failure(
      'refused',
      `You already have a small app called ${tod.name}, and this one would read what it saved. Remove that one first, or take this one in the Den.`,
    )
  const before = installedTodPage(tod.name)
  const list = [...entries().filter(({ name }) => name !== tod.name), { ...tod, installedAt: unixNow(), outpoint }]
  if (!writeStored(pageKey(tod.name), page) || !writeStoredJson(LIST, list)) {
    writeStored(pageKey(tod.name), before)
    throw new Failure('refused', 'There is no room left for it. Remove a small app first.')
  }
  announce('quenrix:tods-changed')
}

/** Removes a tod and everything that it saved. */
export function uninstallTod(name: string): void {
  writeStoredJson(
    LIST,
    entries().filter((tod) => tod.name !== name),
  )
  writeStored(pageKey(name), null)
  forgetTodValues(name)
  announce('quenrix:tods-changed')
}
