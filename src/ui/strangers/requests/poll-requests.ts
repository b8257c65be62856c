// A site casts its user's vote, or bets for them.
import { Failure } from '#common/errors.ts'
import { count, listOf, oneOf, readAs } from '#common/shape.ts'
import { formatBsv } from '#common/texts/money.ts'
import { quoted } from '#common/texts/quoted.ts'
import { txidIn } from './fields.ts'
import { type RequestTable, row } from './request.ts'

/** The places of answers, each once, in their order. */
const placesIn = (value: unknown): number[] => [...new Set(readAs(listOf(count), value) ?? [])].sort((a, b) => a - b)

export const pollRequests = {
  /** { poll, choices: places of the answers } → { txid } */
  'cast-vote': row({
    check: async (fields) => {
      const txid = txidIn(fields, 'poll', 'That is no poll.')
      const [{ loadPoll, takesSeveral }, choices] = [await import('#people/polls/poll.ts'), placesIn(fields.choices)]
      const poll = await loadPoll(txid)
      const most = takesSeveral(poll) ? (poll.max ?? poll.options.length) : 1
      if (poll.status !== 'open' || poll.who === 'invite') throw new Failure('refused', 'That vote is not open.')
      if (choices.length < 1 || choices.length > most || choices.some((choice) => !(choice in poll.options)))
        throw new Failure('invalid', 'That is no answer of the poll.')
      return { poll, choices }
    },
    question: ({ poll, choices }) => ({
      title: 'Cast your vote?',
      detail: `The question: ${quoted(poll.question)}.\n\nYour vote: ${choices.map((at) => quoted(poll.options[at] ?? '')).join(', ')}.`,
    }),
    load: async () => {
      const { castVote } = await import('#people/polls/vote.ts')
      return async ({ poll, choices }) => ({ txid: await castVote(poll, choices) })
    },
  }),

  /** { question, side: "yes" or "no", sats } → { txid } */
  'moskel-bet': row({
    check: async (fields) => {
      const txid = txidIn(fields, 'question', 'That is no question.')
      const side = readAs(oneOf('yes', 'no'), fields.side)
      const sats = Number(fields.sats)
      if (!side || !Number.isSafeInteger(sats) || sats <= 0) throw new Failure('invalid', 'That is no bet.')
      const { readQuestion } = await import('#people/predictions/questions.ts')
      return { txid, side, sats, q: (await readQuestion(txid)).q }
    },
    question: ({ side, sats, q }) => ({
      title: `Bet ${formatBsv(sats)} BSV on ${side.toUpperCase()}?`,
      detail: `The question: ${quoted(q)}.\n\nIf you are wrong, it is gone.`,
      danger: true,
    }),
    load: async () => {
      const { placeBet } = await import('#people/predictions/wagers.ts')
      return async ({ txid, side, sats, q }) => ({ txid: await placeBet(txid, side, sats, q) })
    },
  }),
} satisfies RequestTable
