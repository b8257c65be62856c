// The board of a .void site. It is sealed, but everybody who has the site's address can read it.
import { Failure } from '#common/errors.ts'
import { quoted } from '#common/texts/quoted.ts'
import { wordsIn } from './fields.ts'
import { type Asking, type RequestTable, row } from './request.ts'

const keyOf = ({ voidKey }: Asking): string => {
  if (!voidKey) throw new Failure('refused', 'Only a .void site has a board.')
  return voidKey
}

export const voidRequests = {
  /** { text } → { txid } */
  'void-post': row({
    check: (fields, page) => ({ key: keyOf(page), text: wordsIn(fields, 'text', 1000) }),
    question: ({ text }) => ({
      title: 'Write this on its board?',
      detail: [
        quoted(text, 1000),
        'Anyone who has the address can read it. It carries no name, and your posting pocket pays for it.',
      ].join('\n\n'),
    }),
    load: async () => {
      const { writeOnBoard } = await import('#people/sites/void/void-board.ts')
      return async ({ key, text }) => ({ txid: await writeOnBoard(key, text) })
    },
  }),

  /** { } → { posts: [{ txid, text }] }, newest first */
  'void-posts': row({
    check: (_, page) => keyOf(page),
    load: async () => {
      const { readBoard } = await import('#people/sites/void/void-board.ts')
      return async (key) => ({ posts: await readBoard(key) })
    },
  }),
} satisfies RequestTable
