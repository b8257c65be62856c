// Reads what an election says about itself on chain, where a dishonest reader can't change it.
import { Trustee } from '#chain/ballots/tally.ts'
import { allOf, count, listOf, maybe, type Read, readAs, record, text } from '#common/shape.ts'
import { plainText, recordsOnChain } from '#people/reader/chain-records.ts'
import type { Poll } from './poll.ts'

const Keyed = record({
  tallyKey: text,
  registrarPk: text,
  options: allOf(text),
  trustees: listOf(Trustee),
  who: maybe(text),
  /** The invitations; `n` is their number. */
  roll: maybe(record({ n: count })),
})
type Asked = Read<typeof Keyed> & { question: string }

/** An election as it was asked; null if the chain can't be read now. */
export async function electionOnChain(txid: string): Promise<Asked | null> {
  const records = await recordsOnChain(txid).catch(() => [])
  const found = records.flatMap(({ b, poll }) => {
    const asked = readAs(Keyed, poll)
    return asked ? [{ ...asked, question: plainText(b) }] : []
  })
  return found[0] ?? null
}

/**
 * Whether the network shows the question and the answers as they were asked. With the answers in another order, or the
 * opposite question, a vote would count for something else.
 */
export const isShownAsAsked = (asked: Asked, { question, options }: Pick<Poll, 'question' | 'options'>): boolean =>
  asked.question === plainText(question) &&
  JSON.stringify(asked.options.map(plainText)) === JSON.stringify(options.map(plainText))
