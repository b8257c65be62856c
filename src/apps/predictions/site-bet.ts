// A site on chain bets for its user: { question, side: "yes" or "no", sats } → { txid }
import { Failure } from '#common/errors.ts'
import { oneOf, readAs } from '#common/shape.ts'
import { formatBsv } from '#common/texts/money.ts'
import { quoted } from '#common/texts/quoted.ts'
import { txidIn } from '#ui/strangers/requests/fields.ts'
import { row } from '#ui/strangers/requests/request.ts'
import { readQuestion } from './questions.ts'
import { placeBet } from './wagers.ts'

export default row({
  check: async (fields) => {
    const txid = txidIn(fields, 'question', 'That is not a question.')
    const side = readAs(oneOf('yes', 'no'), fields.side)
    const sats = Number(fields.sats)
    // Text such as "2000" has become a number by now, while a missing amount is NaN and fails
    // here. The least bet is checked later, by placeBet.
    if (!side || !Number.isSafeInteger(sats) || sats <= 0) throw new Failure('invalid', 'That is not a bet.')
    // The wording is read now and travels with the bet. The user confirms it, and placeBet then
    // holds a new bet to the same wording, even if the reader's answer changes in between.
    return { txid, side, sats, q: (await readQuestion(txid)).q }
  },
  question: ({ side, sats, q }) => ({
    title: `Bet ${formatBsv(sats)} BSV on ${side.toUpperCase()}?`,
    detail: `The question: ${quoted(q)}.\n\nIf you are wrong, it is gone.`,
    danger: true,
  }),
  load: async () => async (bet) => ({ txid: (await placeBet(bet.txid, bet.side, bet.sats, bet.q)).txid }),
})
