// Sends the user's posts, reports and pins on the image board to the network.
import { Failure } from '#common/errors.ts'
import type { FeedPost } from '#people/feed/feed.ts'
import { oncePerFile } from '#people/pictures/once-per-file.ts'
import { inscribePicture } from '#people/pictures/own-pictures.ts'
import { communityClient, pictureFields } from '#people/reader/community.ts'
import { openReaderSession } from '#people/reader/session.ts'
import { jsonPost, readerAnswer, refusalOf } from '#reader/answer.ts'
import { NAME_MAX, type PostingIdentity } from './identity.ts'
import { APP } from './posts.ts'

const board = communityClient({
  tag: APP,
  tooLong: 'An anonymous post goes up to 2,000 characters.',
})

export const readBoardAnswer = board.readerGet

const ANONYMOUS_PICTURE_MAX = 4 * 1_048_576

export interface Draft {
  comment: string
  options: string
  file: File | null
  /** The reference of a picture that the user has picked from the library. */
  piece: string | null
  tags: string
}

export const EMPTY_DRAFT: Draft = { comment: '', options: '', file: null, piece: null, tags: '' }

interface Place {
  board: string
  /** The txid of the thread; null for a new one. */
  thread: string | null
}

const putOnChain = oncePerFile(
  'post',
  async (file: File, tags: string) => (await inscribePicture(file, { tags, scope: 'public' })).outpoint,
)

export async function writePost(
  { comment, options, file, piece, tags }: Draft,
  { board: slug, thread }: Place,
  { anon, name, flag }: PostingIdentity,
  onStep: (step: string) => void,
): Promise<void> {
  const b = comment.trim()
  const said = { b, board: slug, ...(thread && { reply: thread }), ...(flag && { flag }) }
  onStep('Posting…')
  if (anon) {
    // Let the network put the picture on chain, too. If the user's wallet did it, everybody could see who posted.
    await board.postAnonymous({ ...said, ...(file ? await asData(file) : piece && { img: piece }) })
    return
  }
  let img = piece
  if (file) {
    onStep('Inscribing the picture…')
    img = await putOnChain(file, tags)
    onStep('Posting…')
  }
  const shown = name.trim().slice(0, NAME_MAX)
  await board.postSponsored('post', {
    p: 'morvik-post',
    ...said,
    ...(img ? { img } : shown && { name: shown }),
    ...(/\bsage\b/i.test(options) && { sage: 1 }),
  })
}

async function asData(file: File): Promise<{ imgData: string; imgType: string }> {
  if (file.size > ANONYMOUS_PICTURE_MAX) throw new Failure('invalid', 'Without a name, a picture can be up to 4 MB.')
  return pictureFields(file)
}

export const report = (target: string, reason: string): Promise<string> =>
  board.postSponsored('post', { p: 'morvik-report', target, reason: reason.slice(0, 200) })

/** Pins a thread to the top of its board, or unpins it. */
export async function pin({ txid, sticky }: FeedPost): Promise<void> {
  const { token } = await openReaderSession()
  const init = jsonPost({ txid, sticky: !sticky })
  const headers = { ...init.headers, 'x-morvik-session': token }
  const answer = await readerAnswer(`/api/mod/sticky?session=${encodeURIComponent(token)}`, { ...init, headers })
  if (!answer.ok) throw refusalOf(answer, 'Not allowed.')
}
