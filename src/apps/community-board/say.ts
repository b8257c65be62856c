// Writes what people post on Brakewood.
import { Failure } from '#common/errors.ts'
import { communityClient, pictureFields, uploadSponsored } from '#people/reader/community.ts'

export type PostAs = 'you' | 'nobody'

const MB = 1_048_576
const board = communityClient({
  tag: 'snivvit',
  tooLong: 'An anonymous post goes up to 2,000 characters.',
  tooLongToSend: 'An anonymous post goes up to 2,000 characters.',
})

export const vote = (post: string, up: boolean): Promise<string> =>
  board.postSponsored('like', { p: 'morvik-reaction', post, kind: up ? 'like' : 'dislike' })

/**
 * The txid in "on" is that of the post itself or of one of its comments, so both kinds of answer
 * take this path.
 */
export function comment(b: string, on: string, boardSlug: string, as: PostAs): Promise<string> {
  const said = { b, board: boardSlug, reply: on }
  return as === 'nobody' ? board.postAnonymous(said) : board.postSponsored('post', { p: 'morvik-post', ...said })
}

export interface Submission {
  title: string
  text: string
  file: File | null
  board: string
}

export async function submit({ title, text, file, board: slug }: Submission, as: PostAs): Promise<string> {
  // A blank line parts title and text, and an empty part is dropped: " Tea " without a text
  // becomes "Tea".
  const b = [title.trim(), text.trim()].filter(Boolean).join('\n\n')
  if (as === 'nobody') {
    // This limit holds for anonymous posts only. Exactly 4 × 1,048,576 = 4,194,304 bytes still
    // pass.
    if (file && file.size > 4 * MB) throw new Failure('invalid', 'A picture goes up to 4 MB.')
    return board.postAnonymous({ b, board: slug, ...(file && (await pictureFields(file))) })
  }
  // The upload has to come first, because the post carries its result. If it fails, nothing is
  // posted.
  const img = file && (await uploadSponsored(file))
  return board.postSponsored('post', { p: 'morvik-post', b, board: slug, ...(img && { img }) })
}
