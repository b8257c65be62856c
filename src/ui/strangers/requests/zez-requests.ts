// Lets a site back or crush a claim on ZEZ for its user, or vote in a challenge.

import { Failure } from '#common/errors.ts'
import { count, listOf, oneOf, or, orNull, readAs, record, TXID, text } from '#common/shape.ts'
import { quoted } from '#common/texts/quoted.ts'
import type { Side } from '#people/zez.ts'
import { txidIn, wordsIn } from './fields.ts'
import { forKnownUser } from './post-requests.ts'
import { type RequestTable, row } from './request.ts'

const REASON_MAX = 2000
const ASKED = { back: 'Back this claim up?', crush: 'Crush this claim?', vote: 'Vote in this challenge?' } as const

const Own = record({ number: orNull(count) })
const Claim = record({
  title: text,
  challenges: listOf(record({ txid: TXID, status: or(text, ''), contender: orNull(record({ name: or(text, '') })) })),
})

export const zezRequests = {
  /** { kind: "back", "crush" or "vote", claim, text, anon?; for a vote also: challenge, choice 0 or 1 } → { txid } */
  zez: forKnownUser(
    row({
      check: async (fields) => {
        const kind = readAs(oneOf('back', 'crush', 'vote'), fields.kind)
        if (!kind) throw new Failure('invalid', 'That cannot be said on ZEZ.')
        const claim = txidIn(fields, 'claim', 'That is not a claim.')
        const body = wordsIn(fields, 'text', REASON_MAX)
        const choice: Side = fields.choice === 1 ? 1 : 0
        const { zez } = await import('#people/zez.ts')
        const { address } = await window.quenrix.wallet.identityAddress()
        const [{ number }, { title, challenges }] = await Promise.all([
          zez.readerGet(`/declare/me/${address}`, Own),
          zez.readerGet(`/declare/claim/${claim}`, Claim),
        ])
        if (number === null) throw new Failure('refused', 'Only number holders vote, back or crush on ZEZ.')
        const said = { kind, title, choice, reason: { body, proofs: [], anon: fields.anon === true } }
        if (kind !== 'vote') return { ...said, on: claim }
        const on = txidIn(fields, 'challenge', 'That is not a challenge.')
        if (fields.choice !== 0 && fields.choice !== 1) throw new Failure('invalid', 'A vote is for one of two sides.')
        if (challenges.find(({ txid }) => txid === on)?.status !== 'open')
          throw new Failure('refused', 'That vote is not open.')
        return { ...said, on }
      },
      question: ({ kind, title, choice, reason }) => ({
        title: ASKED[kind],
        detail: [
          `The claim: the best at ${quoted(title)}.`,
          ...(kind === 'vote'
            ? [choice === 0 ? 'Your vote goes to the one who claims it.' : 'Your vote goes to the challenger.']
            : []),
          `Your reason: ${quoted(reason.body, REASON_MAX)}`,
          reason.anon
            ? 'The reason goes up with no name on it.'
            : 'It is signed by your identity and stays on the chain for good.',
        ].join('\n\n'),
      }),
      load: async () => {
        const { zezSay } = await import('#people/zez.ts')
        return async ({ kind, on, choice, reason }) => ({ txid: await zezSay(kind, on, choice, reason) })
      },
    }),
  ),
} satisfies RequestTable
