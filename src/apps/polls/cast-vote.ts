// Lets a site on chain cast its user's vote: { poll, choices: positions of the answers, from 0 } → { txid }
import { Failure } from '#common/errors.ts'
import { count, listOf, readAs } from '#common/shape.ts'
import { quoted } from '#common/texts/quoted.ts'
import { txidIn } from '#ui/strangers/requests/fields.ts'
import { row } from '#ui/strangers/requests/request.ts'
import { loadPoll, takesSeveral } from './data/poll.ts'
import { castVote } from './data/vote.ts'

/** The positions of the chosen answers, sorted and without repeats. */
const placesIn = (value: unknown): number[] => [...new Set(readAs(listOf(count), value) ?? [])].sort((a, b) => a - b)

/**
 * `question` and `load` both take the poll and the choices that `check` returns, already sorted
 * and free of repeats.
 */
export default row({
  check: async (fields) => {
    const txid = txidIn(fields, 'poll', 'That is not a poll.')
    const choices = placesIn(fields.choices)
    const poll = await loadPoll(txid)
    // A poll for several answers without a `max` allows as many as it has: 4 options, up to 4
    // choices. Other polls allow one.
    const most = takesSeveral(poll) ? (poll.max ?? poll.options.length) : 1
    if (poll.status !== 'open' || poll.who === 'invite') throw new Failure('refused', 'That vote is not open.')
    // Choices that can't be read have become an empty list, so they stop here too. `in` asks
    // whether the position exists: with 3 options, 2 passes and 3 is refused.
    if (choices.length < 1 || choices.length > most || choices.some((choice) => !(choice in poll.options)))
      throw new Failure('invalid', 'That is not one of the answers.')
    return { poll, choices }
  },
  question: ({ poll, choices }) => ({
    title: 'Cast your vote?',
    detail: `The question: ${quoted(poll.question)}.\n\nYour vote: ${choices.map((at) => quoted(poll.options[at] ?? '')).join(', ')}.`,
  }),
  load:
    async () =>
    async ({ poll, choices }) => ({ txid: await castVote(poll, choices) }),
})
