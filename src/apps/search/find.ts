// Searches names, memes, pages, posts and places at once. A source that fails counts as empty.
import { listOf, maybe, or, record, text, words } from '#common/shape.ts'
import { FeedPost } from '#people/feed/feed.ts'
import { communityClient } from '#people/reader/community.ts'
import { type Place, places } from './places.ts'

const Name = record({ name: words, target: or(text, '') })
const Meme = record({
  txid: text,
  image: maybe(text),
  title: or(words, 'untitled'),
  tags: listOf(text),
  shelf: or(text, ''),
})
const Page = record({ subject: words, title: maybe(words) })

export type Result =
  | Place
  | { kind: 'name'; name: string; target: string }
  | { kind: 'image'; txid: string; image: string; title: string; tags: string[]; shelf: string }
  | { kind: 'page'; subject: string; title: string }
  | { kind: 'post'; post: FeedPost }

const client = communityClient({})

/** Finds the entries that contain the query. Without a query, returns entries of every kind except posts. */
export async function search(typed: string): Promise<Result[]> {
  const query = typed.trim().toLowerCase()
  const holds = (...said: string[]) => said.join(' ').toLowerCase().includes(query)
  const asked = query ? `&q=${encodeURIComponent(query)}` : ''
  const [names, memes, pages, posts] = await Promise.all([
    client.readerGet('/names?limit=200', record({ names: listOf(Name) })).then((found) => found.names, none),
    client.readerGet(`/memes?limit=100${asked}`, record({ memes: listOf(Meme) })).then((found) => found.memes, none),
    client.readerGet('/wiki?limit=200', record({ pages: listOf(Page) })).then((found) => found.pages, none),
    query
      ? client
          .readerGet('/feed?board=all&app=all&limit=200', record({ posts: listOf(FeedPost) }))
          .then((found) => found.posts, none)
      : [],
  ])
  return [
    ...places().filter(({ name, note }) => holds(name, note)),
    ...names.filter(({ name }) => holds(name)).map((name) => ({ kind: 'name' as const, ...name })),
    ...memes
      .filter(({ title, tags, shelf }) => holds(title, ...tags, shelf))
      .map(({ image, ...meme }) => ({ kind: 'image' as const, ...meme, image: image ?? meme.txid })),
    ...pages
      .map(({ subject, title }) => ({ kind: 'page' as const, subject, title: title ?? subject }))
      .filter(({ subject, title }) => holds(subject, title)),
    ...posts.filter(({ body }) => holds(body)).map((post) => ({ kind: 'post' as const, post })),
  ]
}

const none = () => []

type Target = { app: string } | { url: string } | null

/**
 * Where a name leads: "app:map" is an app, "tod:tea-timer" a small app, and anything else an address. Returns null if
 * the name leads nowhere.
 */
export function targetOf(target: string): Target {
  const [, app, tod] = /^app:([a-z0-9-]+)$|^(tod:.+)$/i.exec(target) ?? []
  const id = app ?? tod
  if (id) return { app: id.toLowerCase() }
  if (/^(?:ord|site):/i.test(target)) return { url: target }
  if (!target) return null
  return { url: /^https?:\/\//i.test(target) ? target : `http://${target}` }
}
