// Casts a secret ballot. First the registrar signs a token without seeing it. Then the sealed ballot is sent with that
// token, and without the voter's name.
import { fingerprintOf, sealChoice } from '#chain/ballots/ballot.ts'
import { pointText, readKeyPoint } from '#chain/ballots/group.ts'
import { blind, checkToken, newTokenMessage, unblind } from '#chain/ballots/token.ts'
import { pause, unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { record, text } from '#common/shape.ts'
import { bodyOf, jsonPost, type ReaderAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { dropNote, mustKeep, readNote, voterAddress, writeNote } from './notes.ts'
import { electionOnChain, isShownAsAsked } from './on-chain.ts'
import { type Poll, postToPollsOnce, readBallots } from './poll.ts'

const WAITS_MAX = 30
const LONGEST_WAIT = 4

interface KeyedPoll {
  txid: string
  question: string
  options: string[]
  tallyKey: string
  registrarPk: string
}

interface BallotReceipt {
  tokenMsg: string
  txid: string
  at: number
}

export async function castSecretBallot(
  {
    txid,
    question,
    options,
    tallyKey,
    registrarPk,
  }: Pick<Poll, 'txid' | 'question' | 'options' | 'tallyKey' | 'registrarPk'>,
  choice: number,
): Promise<BallotReceipt> {
  if (!tallyKey || !registrarPk) throw new Failure('invalid', 'This poll does not carry its keys.')
  const poll = { txid, question, options, tallyKey: sameKey(tallyKey), registrarPk: sameKey(registrarPk) }
  const voter = await voterAddress()
  await checkAgainstChain(poll)
  const ticket = readNote('token', txid, voter) ?? (await askToken(poll, voter))

  const finish = (ballot: string, cts: string): BallotReceipt => {
    const receipt = { tokenMsg: ticket.tokenMsg, txid: ballot, at: unixNow(), cts }
    writeNote('receipt', txid, voter, receipt)
    dropNote('token', txid, voter)
    return receipt
  }
  /**
   * If the network has a ballot that was cast with this token, returns its receipt. The network's answer to that ballot
   * may have been lost.
   */
  const findSent = async (sent: readonly string[]): Promise<BallotReceipt | null> => {
    if (sent.length === 0) return null
    const { ballots } = await readBallots(txid)
    const own = ballots.find(({ tokenMsg }) => tokenMsg === ticket.tokenMsg)
    if (!own) return null
    const cts = fingerprintOf(own.cts)
    return finish(own.txid, sent.includes(cts) ? cts : (sent.at(-1) ?? cts))
  }

  const before = ticket.sent ?? []
  const counted = await findSent(before)
  if (counted) return counted

  const sealed = sealChoice(txid, poll.tallyKey, options.length, choice)
  const { cts, proofs, sumProof } = sealed
  const { tokenMsg, token } = ticket
  const sent = [...before, fingerprintOf(cts)]
  mustKeep(writeNote('token', txid, voter, { tokenMsg, token, sent }))
  const head = { p: 'morvik-vote', poll: txid, mode: 'encrypted', v: 1, tokenMsg, token }
  try {
    const answer = await postToPollsOnce(`/api/poll/${txid}/ballot`, {
      ...head,
      cts,
      t: unixNow(),
      app: 'vote',
      proofs,
      sumProof,
    })
    if (typeof answer.txid !== 'string') throw new Failure('busy', 'The network did not say where it wrote it.')
    return finish(answer.txid, fingerprintOf(cts))
  } catch (error) {
    const arrived = await findSent(sent).catch(() => null)
    if (arrived) return arrived
    if (codeOf(error) === 'refused') throw error
    throw new Failure(
      'outcome-unknown',
      'The network did not answer. Press again: your ballot can only be counted once.',
      { cause: error },
    )
  }
}

function sameKey(key: string): string {
  try {
    return pointText(readKeyPoint(key))
  } catch {
    throw new Failure('invalid', "This poll's keys would not keep your vote secret. Nothing was sent.")
  }
}

/**
 * Makes sure that the poll's keys, question and answers are those on chain; otherwise throws. A dishonest reader could
 * name a key of its own, to open this vote, or make it count for another answer.
 */
async function checkAgainstChain(poll: KeyedPoll): Promise<void> {
  const asked = await electionOnChain(poll.txid)
  if (!asked)
    throw new Failure('busy', 'This poll could not be checked on chain just now, so nothing was cast. Try again later.')
  const isSame =
    sameKey(asked.tallyKey) === poll.tallyKey &&
    sameKey(asked.registrarPk) === poll.registrarPk &&
    isShownAsAsked(asked, poll)
  if (!isSame)
    throw new Failure('refused', 'The network shows this poll differently from what is on chain. Nothing was cast.')
}

const Offer = record({ R: text, registrarPk: text, nonce: text })
const Signed = record({ s: text })

/**
 * Gets a token for one ballot. The request is stored before it is sent, because the registrar gives each voter only
 * one.
 */
async function askToken(poll: KeyedPoll, voter: string) {
  const open = readNote('asked', poll.txid, voter)
  const asked = open ?? (await offerToken(poll, voter))
  const answer = await askRegistrar(poll.txid, asked.body)
  // Only a clear refusal means that there is no token for this request: a busy registrar may have given one earlier.
  if (!answer.ok && codeOf(refusalOf(answer, '')) === 'refused') {
    dropNote('asked', poll.txid, voter)
    // The refused request was an old one, and no token was given for it. Make a new request.
    if (open) return askToken(poll, voter)
  }
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  const token = unblind(asked.blinded, bodyOf(answer, Signed).s)
  const { tokenMsg } = asked.blinded
  if (!checkToken(poll.registrarPk, tokenMsg, token)) {
    dropNote('asked', poll.txid, voter)
    throw new Failure('refused', 'The registrar gave a token that does not check out. Nothing was cast.')
  }
  const ticket = { tokenMsg, token, sent: [] as string[] }
  mustKeep(writeNote('token', poll.txid, voter, ticket))
  dropNote('asked', poll.txid, voter)
  return ticket
}

async function offerToken({ txid, registrarPk }: KeyedPoll, voter: string) {
  const signed = (step: '1' | '2', c: string) =>
    window.quenrix.wallet.signRecord({ p: 'morvik-token', poll: txid, step, c, t: unixNow() })
  const answer = await askRegistrar(txid, await signed('1', ''))
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  const offer = bodyOf(answer, Offer)
  // With a different key for each voter, the registrar could tell their ballots apart.
  if (sameKey(offer.registrarPk) !== registrarPk)
    throw new Failure('refused', 'The registrar used a different key from the one this poll names. Nothing was cast.')
  const blinded = blind(offer.R, registrarPk, newTokenMessage())
  const body = { ...(await signed('2', blinded.challenge)), nonce: offer.nonce }
  mustKeep(writeNote('asked', txid, voter, { blinded, body }))
  return { blinded, body }
}

/** Asks the registrar, and waits if they are busy: they serve one voter at a time. */
async function askRegistrar(poll: string, body: object): Promise<ReaderAnswer> {
  for (let waited = 0; ; waited++) {
    const answer = await readerAnswer(`/api/poll/${poll}/token`, jsonPost(body))
    if (answer.status !== 429 || waited >= WAITS_MAX) return answer
    const wished = typeof answer.body.retry === 'number' ? answer.body.retry : 1
    await pause(1000 * Math.min(LONGEST_WAIT, wished + 0.3 * waited))
  }
}
