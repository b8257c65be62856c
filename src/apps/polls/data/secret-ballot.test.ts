/*
 * Casts secret ballots and checks whole elections against a network that is played in memory, with
 * real keys, tokens and proofs. A replaced request function answers by URL: the poll's transaction
 * from `onChain`, the ballots from `book`, tokens from `registrarSays`, and a fixed txid for the
 * rest. Tests steer these answers through `trouble` and `book`, and read in `given` whether a
 * token was handed out. `given` and `trouble` are cleared before each test, but `book` has to be
 * set by the test that needs it.
 */
import '../../../../test/page-in-node.ts'
import { LockingScript, Transaction } from '@bsv/sdk'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sealChoice } from '#chain/ballots/ballot.ts'
import { G, pointText, randomScalar, times } from '#chain/ballots/group.ts'
import { openTotals, totalsOf } from '#chain/ballots/tally.ts'
import { blind, newTokenMessage, signBlindly, unblind } from '#chain/ballots/token.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { pick } from '#common/json.ts'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { checkElection } from './check-election.ts'
import type { Poll } from './poll.ts'
import { castSecretBallot } from './secret-ballot.ts'

const registrar = randomScalar()
const trustee = randomScalar()
/**
 * The secret behind the `R` that the registrar offers. Tests also use it as a key that doesn't
 * belong to the election.
 */
const offered = randomScalar()
const keyText = (key: bigint) => pointText(times(G, key))
const asked = {
  options: ['Lena', 'Hugo'],
  tallyKey: keyText(trustee),
  registrarPk: keyText(registrar),
  trustees: [{ i: 1, pk: keyText(trustee), bound: true }],
  who: 'invite',
  roll: { n: 1, root: '' },
}
const question = 'Who stays?'
const onChain = new Transaction()
onChain.addOutput({
  satoshis: 0,
  lockingScript: LockingScript.fromHex(recordScript('morvik-post', { p: 'morvik-post', b: question, poll: asked })),
})
/**
 * Shows exactly what is on chain. A test spreads its lie over this, so that only the changed field
 * differs.
 */
const POLL = { txid: onChain.id('hex'), question, ...asked }

/** What the registrar gave: the token's signature `s`. `sig` is the signature of the request that got this answer. */
let given: { sig: unknown; s: string } | null
let trouble: 'answers are lost' | 'busy' | null
/** What the reader shows of the ballots. */
let book: object
let putBack: () => void

function registrarSays(body: unknown): Response {
  if (trouble === 'busy') return Response.json({ error: 'One after the other.' }, { status: 429 })
  // Only the answer to step 2 can get lost. Step 1 still succeeds, so the voter gets far enough to
  // use up their token.
  const isLost = trouble === 'answers are lost' && pick(body, 'step') === '2'
  if (given && !isLost) {
    // A repeated request, known by its signature, gets the same `s` again, and any other is
    // refused. A voter can therefore recover only by sending the very request they sent before.
    const isSame = given.sig === pick(body, 'sig')
    return isSame ? Response.json({ s: given.s }) : Response.json({ error: 'You have had yours.' }, { status: 403 })
  }
  if (pick(body, 'step') === '1')
    return Response.json({ R: keyText(offered), registrarPk: POLL.registrarPk, nonce: 'n' })
  // Recorded before the throw below: the registrar has done its part, and only the voter doesn't
  // know.
  given = { sig: pick(body, 'sig'), s: signBlindly(registrar, offered, String(pick(body, 'c'))) }
  if (isLost) throw new TypeError('Failed to fetch')
  return Response.json({ s: given.s })
}

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  given = null
  trouble = null
  putBack = useRequest(async (url, init) => {
    if (url.includes('/rawtx/')) return Response.json({ hex: onChain.toHex() })
    if (url.endsWith('/ballots')) return Response.json(book)
    const body: unknown = JSON.parse(String(init?.body))
    return url.includes('/token') ? registrarSays(body) : Response.json({ txid: 'cd'.repeat(32) })
  })
  const voter = person('voter')
  const identity = { pub: voter.pub, address: voter.address }
  fakeFacade({ wallet: { signer: { ...identity, via: 'quenrix' }, signRecord: voter.signRecord } })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

async function cast(poll = POLL): Promise<unknown> {
  // Votes for position 1, "Hugo". Both outcomes become a text, and the handler for errors is
  // attached before the timers run, so a failure in between isn't reported as unhandled.
  const vote = castSecretBallot(poll, 1).then(
    ({ txid }) => txid,
    (error: Error) => error.message,
  )
  await vi.runAllTimersAsync()
  return vote
}

test('a voter who lost the answer with their token still gets it after the registrar was busy', async () => {
  trouble = 'answers are lost'
  await cast()
  // The token is spent although the voter saw a failure, which is what makes the next two tries
  // matter.
  expect(given).not.toBeNull()
  trouble = 'busy'
  expect(await cast()).toBe('One after the other.')
  trouble = null
  expect(await cast()).toBe('cd'.repeat(32))
})

test.each([
  ['a key that would open this vote', { tallyKey: keyText(offered) }],
  ['a registrar of its own', { registrarPk: keyText(offered) }],
  ['the answers in another order', { options: ['Hugo', 'Lena'] }],
  ['the opposite question', { question: 'Who leaves?' }],
])('a reader that shows %s gets no ballot', async (_, lie) => {
  expect(await cast({ ...POLL, ...lie })).toMatch(/^The network shows this poll differently from what is on chain/)
  // `given` is filled at step 2, so null proves that the vote stopped before a token was signed.
  expect(given).toBeNull()
})

/** An election that the reader ran by itself, with these keys. */
async function runElection(registrarKey: bigint, trusteeKey: bigint, votes: number) {
  const registrarPk = keyText(registrarKey)
  const tallyKey = keyText(trusteeKey)
  // Each ballot has its own token and is sealed for position 1 of 2, which fits the counts of [0,
  // votes] that `wrongIn` claims.
  const ballots = Array.from({ length: votes }, () => {
    const tokenMsg = newTokenMessage()
    const blinded = blind(keyText(offered), registrarPk, tokenMsg)
    const token = unblind(blinded, signBlindly(registrarKey, offered, blinded.challenge))
    return { tokenMsg, token, ...sealChoice(POLL.txid, tallyKey, 2, 1) }
  })
  const partials = [openTotals(POLL.txid, 1, trusteeKey, await totalsOf(ballots, 2))]
  // The trustee is listed here without `bound`, unlike in the record on chain.
  return { ...asked, registrarPk, tallyKey, trustees: [{ i: 1, pk: tallyKey }], ballots, partials }
}

async function wrongIn(votes: number, shown: Partial<Poll> = {}): Promise<string[]> {
  // The reader's claims agree with each other: for 2 votes it says counts of [0, 2] and 2 invited.
  // Only the record on chain, with its roll of 1, can contradict them.
  const said = { ...POLL, mode: 'encrypted', status: 'closed', counts: [0, votes], invited: votes, ledger: [], votes }
  const { lines } = await checkElection({ ...said, ...shown } as Poll, null, () => {})
  return lines.flatMap(({ ok, text }) => (ok ? [] : [text]))
}

test('an election is checked against its record on chain, whatever the reader says about it', async () => {
  const honest = await runElection(registrar, trustee, 1)
  book = honest
  expect(await wrongIn(1)).toEqual([])
  // The reader leaves out the safer proofs, and that the trustee promised them.
  book = {
    ...honest,
    partials: honest.partials.map(({ parts, ...one }) => ({
      ...one,
      parts: parts.map(({ D, proof }) => ({ D, proof })),
    })),
  }
  // The trustees are taken from the chain, where this one is `bound`, so leaving out part of the
  // proofs shows.
  expect(await wrongIn(1)).toEqual(["A trustee's part does not check out"])
  book = await runElection(registrar, trustee, 2)
  // The reader says "anyone" and 2 invited, but the chain's "invite" and roll of 1 replace both.
  expect(await wrongIn(2, { who: 'anyone' })).toEqual(['2 ballots from 1 invitations'])
  book = await runElection(offered, offered, 1)
  // The ballots fit the reader's own keys but not the registrar's key on chain. Other lines may
  // fail as well, hence `toContain`.
  expect(await wrongIn(1)).toContain('1 ballots carry a token the registrar did not sign')
  await expect(wrongIn(1, { options: ['Hugo', 'Lena'] })).rejects.toThrow('differently from what is on chain')
})
