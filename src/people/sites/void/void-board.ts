// The board of a .void site. Anyone who has the site's address can read it and write on it.
import { fromBase64, fromUtf8, toBase64Url, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sendSameRecord } from '../../reader/same-record.ts'
import { markedAt } from '../store/chain-reads.ts'
import { openVoid, sealVoid } from './void-seal.ts'

/** A text of this size, once sealed, just fits into a board's record. */
const POST_MAX_BYTES = 1170

const POCKET_LOW = 500

interface BoardPost {
  readonly txid: string
  readonly text: string
}

/**
 * Stands for all posts in `sendSameRecord`. If the same words were sealed again, they would be another post, and paid for again. So the
 * first box is sent again.
 */
const posts = {}

/** Writes on the board, paid from the posting pocket; returns the txid. */
export async function writeOnBoard(siteKey: string, text: string): Promise<string> {
  const said = utf8(text)
  if (said.length > POST_MAX_BYTES) throw new Failure('invalid', 'That is too long for the board.')
  return sendSameRecord(posts, [siteKey, text], async () => {
    const box = toBase64Url(await sealVoid(siteKey, said))
    return async () => {
      const { wallet } = window.quenrix
      const pocket = await wallet.pocketPeek()
      // The user may have filled the pocket a moment ago.
      if (pocket && pocket.sats < POCKET_LOW) await wallet.refresh([pocket.sourceId])
      return (await wallet.voidPost({ siteKey, box })).txid
    }
  })
}

/** Newest first. Posts that don't open are left out: nobody who has the address wrote them. */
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
