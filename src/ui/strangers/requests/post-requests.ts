// Lets a page ask who its user is, and post in their name.
import { Failure } from '#common/errors.ts'
import { quoted } from '#common/texts/quoted.ts'
import { textIn, txidIn, wordsIn } from './fields.ts'
import { type Asking, type Question, type Request, type RequestTable, row } from './request.ts'

const POST_MAX = 2000

/**
 * The pages that know who their user is, with the address that they were told. If the active identity has changed since
 * then, the user is asked again.
 */
const told = new WeakMap<Asking['gone'], string>()

export const postRequests = {
  /** { } → { address }: the address of the user's identity */
  who: row({
    check: async () => (await window.quenrix.wallet.identityAddress()).address,
    question: (address, { name, gone }) =>
      told.get(gone) === address
        ? null
        : {
            title: `Tell ${name} who you are?`,
            detail: 'It learns your identity address, and with it your name and everything you have signed in public.',
          },
    load:
      async () =>
      async (address, { gone }) => {
        told.set(gone, address)
        return { address }
      },
  }),

  /** { text, reply?, board? } → { txid } */
  post: row({
    check: (fields) => {
      const board = textIn(fields, 'board')
      if (board && !/^[\w-]{1,32}$/.test(board)) throw new Failure('invalid', 'That is not a board.')
      return {
        text: wordsIn(fields, 'text', POST_MAX),
        ...(board && { board }),
        ...(textIn(fields, 'reply') && { reply: txidIn(fields, 'reply', 'That post cannot be answered.') }),
      }
    },
    question: ({ text, board, reply }) => ({
      title: `Post this in your name${board ? ` on the board ${quoted(board)}` : ''}?`,
      detail: [
        quoted(text, POST_MAX),
        `It is signed by your identity and stays on the chain for good${reply ? ', as an answer to another post' : ''}. The network pays for it.`,
      ].join('\n\n'),
    }),
    load: async () => {
      const { communityClient } = await import('#people/reader/community.ts')
      const network = communityClient({ tag: 'sites' })
      return async ({ text, ...place }) => ({
        txid: await network.postSponsored('post', { p: 'morvik-post', b: text, ...place }),
      })
    },
  }),
} satisfies RequestTable

/**
 * For requests whose result depends on who the user is. If such a request fails before the user was asked anything, the
 * page only gets the reason after the user has let it know who they are. Otherwise, it could try the request with every
 * seller's listings, and learn from the refusals which seller its user is.
 */
export const forKnownUser = (request: Request): Request => ({
  ...request,
  answer: async (fields, page) => {
    let isAsked = false
    const ask = (question: Question) => {
      isAsked = true
      return page.ask(question)
    }
    try {
      return await request.answer(fields, { ...page, ask })
    } catch (error) {
      if (!isAsked) await postRequests.who.answer({}, page)
      throw error
    }
  },
})
