// Turns the network's catalog into the works that hang in the galleries: posts, and pictures from the meme library.
import { hosts } from '#common/hosts.ts'
import { as, listOf, MISFIT, maybe, type Read, record, type Shape, text, unixTime, words } from '#common/shape.ts'
import { pictureUrlOf } from '#people/pictures/references.ts'

export interface HallsItem {
  /** The work's id, which also decides the frames that the work hangs in. */
  id: string
  /** Posts are drawn as text, pictures are shown as they are. */
  kind: 'picture' | 'post'
  /** A post's words, or a picture's caption. */
  text?: string
  author?: string
  /** The author's number, shown after the name: "#1,204". */
  number?: number | string
  /** Unix milliseconds. */
  when?: number
  /** Addresses of the same picture, tried in this order. */
  imageUrls?: string[]
  /** The address that the "Open" button opens. */
  link?: string
  from?: string
}

/** Turns a row of the catalog into an object with these field names. The catalog leaves the names out to save space. */
const columns =
  (...names: string[]): Shape<Record<string, unknown>> =>
  (row) =>
    Array.isArray(row) ? Object.fromEntries(names.map((name, at) => [name, row[at]])) : MISFIT

const Post = as(
  columns('id', 'text', 'picture', 'at', 'author', 'board', 'app'),
  record({
    id: words,
    text: maybe(words),
    picture: maybe(text),
    at: maybe(unixTime),
    author: maybe(words),
    board: maybe(words),
    app: maybe(words),
  }),
)
const Meme = as(
  columns('id', 'picture', 'text', 'author', 'at'),
  record({ id: words, picture: text, text: maybe(text), author: maybe(words), at: maybe(unixTime) }),
)

export const Catalog = record({ posts: listOf(Post), memes: listOf(Meme) })

/** The catalog names pictures as files ("b://<txid>") and as inscriptions ("<txid>_<output>"). */
const REFERENCE = /^(b:\/\/[0-9a-f]{64}|[0-9a-f]{64}_\d+)$/

const pictureOf = (reference = ''): string | null => {
  const listed = reference.toLowerCase()
  return REFERENCE.test(listed) ? pictureUrlOf(listed) : null
}

const whenOf = (seconds: number | undefined) => (seconds ? { when: seconds * 1000 } : {})

/** Names the app that a post was made in, and its board: "Hexrel /b/". */
function placeOf(app = 'morvik', board?: string): string {
  const name = app.charAt(0).toUpperCase() + app.slice(1)
  return board ? `${name} /${board}/` : name
}

/** Returns the works of the catalog: the posts, then the memes. */
export function hallsExhibits({ posts, memes }: Read<typeof Catalog>): HallsItem[] {
  const written = posts.map(({ id, text, picture, at, author, board, app }): HallsItem => {
    const url = pictureOf(picture)
    return {
      id,
      kind: url ? 'picture' : 'post',
      ...(text && { text }),
      ...(author && { author }),
      ...whenOf(at),
      ...(url && { imageUrls: [url] }),
      link: `${hosts.socialSite}/#/post/${id}`,
      from: placeOf(app, board),
    }
  })
  const drawn = memes.flatMap(({ id, picture, text, author, at }): HallsItem[] => {
    const url = pictureOf(picture)
    if (!url) return []
    return [
      {
        id,
        kind: 'picture',
        ...(text !== undefined && { text }),
        ...(author && { author }),
        ...whenOf(at),
        imageUrls: [url],
        link: url,
        from: 'the Skorvy Library',
      },
    ]
  })
  return [...written, ...drawn]
}
