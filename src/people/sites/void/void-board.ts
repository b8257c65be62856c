// The message board of an encrypted site. Everybody who has the site's address can read it and write on it.
import { fromBase64, fromUtf8, toBase64Url, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sendSameRecord } from '../../reader/same-record.ts'
import { markedAt } from '../store/chain-reads.ts'
import { openVoid, sealVoid } from './void-seal.ts'

/** The maximum size of a post, before it is encrypted. */
const POST_MAX_BYTES = 1170

const POCKET_LOW = 500

interface BoardPost {
  readonly txid: string
  readonly text: string
}

/**
 * The `attempt` for `sendSameRecord`: if the user tries again, the same encrypted post is sent. A newly encrypted one
 * would be another post, and be paid for again.
 */
const posts = {}

/** Writes a post on the board, and returns its txid. The user's posting pocket pays for it. */
export async function writeOnBoard(siteKey: string, text: string): Promise<string> {
  const said = utf8(text)
  if (said.length > POST_MAX_BYTES) throw new Failure('invalid', 'That is too long for the board.')
  return sendSameRecord(posts, [siteKey, text], async () => {
    const box = toBase64Url(await sealVoid(siteKey, said))
    return async () => {
      const { wallet } = window.quenrix
      const pocket = await wallet.pocketPeek()
      // The user may have just put money into the pocket. Read its balance again.
      if (pocket && pocket.sats < POCKET_LOW) await wallet.refresh([pocket.sourceId])
      return (await wallet.voidPost({ siteKey, box })).txid
    }
  })
}

/**
 * Returns the latest posts: first those that are not in a block yet, then the newest. Ignores posts that the site's key
 * can't open.
 */
export async function readBoard(siteKey: string): Promise<BoardPost[]> {
  const { address } = await window.quenrix.wallet.voidBoard(siteKey)
  const posts = await Promise.all(
    (await markedAt(address, 'void-post')).map(async ({ txid, text }) => {
      const opened = await openVoid(siteKey, fromBase64(text)).catch(() => null)
      return opened ? [{ txid, text: fromUtf8(opened) }] : []
    }),
  )
  return posts.flat()
}
