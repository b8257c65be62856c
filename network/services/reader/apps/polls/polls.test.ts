import '../../../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { checkElection } from '#apps/polls/data/check-election.ts'
import { loadPoll, readPolls } from '#apps/polls/data/poll.ts'
import { type ElectionForm, finishElection, publishElection } from '#apps/polls/data/publish.ts'
import { invitationsOf, unfinishedElections } from '#apps/polls/data/unfinished.ts'
import { castVote, recallVote, revealVote } from '#apps/polls/data/vote.ts'
import { standingOf } from '#apps/polls/poll/standing.ts'
import { unixNow } from '#common/clock.ts'
import { setHosts } from '#common/hosts.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../../test/person.ts'
import { sealOf } from '../../../../../test/samples.ts'
import { type Network, openNetwork } from '../../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
beforeEach(() => {
  localStorage.clear()
  network.apps.polls.trick = null
})

function be(name: string, onSign: (record: { step?: unknown }) => void = () => {}) {
  const one = person(name)
  fakeFacade({
    wallet: {
      ...walletOf(network, one),
      identityAddress: { pub: one.pub, address: one.address },
      varnokKept: sealOf(() => one.address),
      signRecord: (record) => {
        onSign(record as { step?: unknown })
        return one.signRecord(record)
      },
    },
  })
  return one
}

const form = (changed: Partial<ElectionForm>): ElectionForm => ({
  question: 'Who keeps the lantern money?',
  desc: '',
  multi: false,
  max: 2,
  who: 'anyone',
  invites: 0,
  mode: 'open',
  opens: 0,
  closes: unixNow() + 86_400,
  orgName: '',
  logo: null,
  onMorvik: true,
  answers: ['Lena', 'Hugo', 'Sanna'].map((label) => ({ label, about: '' })),
  ...changed,
})
const publish = (changed: Partial<ElectionForm>) => publishElection(form(changed), () => {})
const close = (txid: string) => network.apps.polls.closed.add(txid)
const check = async (txid: string, voter: string | null = null) => {
  const { lines, mine } = await checkElection(await loadPoll(txid), voter, () => {})
  return { wrong: lines.flatMap(({ ok, text }) => (ok ? [] : [text])), last: lines.at(-1)?.text, mine }
}

test('fifty invited people vote with their codes, and anybody can detect every kind of fraud', async () => {
  be('asker')
  const { txid, codes } = await publish({ who: 'invite', invites: 50, mode: 'encrypted', orgName: 'Rowing Club' })
  expect(await invitationsOf(txid)).toMatchObject({ codes, org: 'Rowing Club' })
  expect(await unfinishedElections()).toEqual([])
  const vote = (code: string, choice: number) =>
    fetch(`${network.hosts.reader}/api/poll/${txid}/invited`, {
      method: 'POST',
      body: JSON.stringify({ code, choice }),
    }).then(async (answer) => (await answer.json()) as { txid?: string; error?: string })
  expect(await vote(codes?.[0] ?? '', 3)).toEqual({ error: 'That is not one of the answers.' })
  for (const [at, code] of (codes ?? []).entries()) expect(await vote(code, at % 3)).toHaveProperty('txid')
  expect(await vote(codes?.[0] ?? '', 1)).toEqual({ error: 'That invitation has voted.' })
  expect(await vote('0000-0000-0000-0000', 1)).toEqual({ error: 'That is not one of the invitations.' })
  expect(await loadPoll(txid)).toMatchObject({ votes: 50, invited: 50, status: 'open' })
  expect((await check(txid)).last).toBe('The trustees open the total once the vote closes')

  close(txid)
  expect(await loadPoll(txid)).toMatchObject({ final: true, counts: [17, 17, 16] })
  expect((await check(txid)).wrong).toEqual([])
  const frauds = [
    ['ballot twice', '1 tokens were used more than once'],
    ['forged token', '1 ballots carry a token the registrar did not sign'],
    ['false part', "A trustee's part does not check out"],
    ['changed total', 'The count worked out here (17, 17, 16) does not match the result shown'],
  ] as const
  for (const [trick, told] of frauds) {
    network.apps.polls.trick = trick
    expect((await check(txid)).wrong, trick).toContain(told)
  }
}, 60_000)

test('voters whose answers are lost can still vote, and each vote counts once', async () => {
  be('asker')
  const { txid } = await publish({ mode: 'encrypted' })
  const poll = await loadPoll(txid)
  // The registrar signs, but its answer is lost. Asked again, it gives the same one.
  const { address } = be('voter', ({ step }) => {
    if (step !== '2') return
    network.fault('reader', { loseAnswer: true, times: 1 })
    network.fault('fallback-reader', { drop: true, times: 1 })
  })
  await expect(castVote(poll, [1])).rejects.toThrow()
  await castVote(poll, [1])
  // The ballot arrives, but the answer is lost.
  be('other')
  network.fault('reader', { loseAnswer: true, only: '/ballot', times: 1 })
  await castVote(poll, [2])
  expect((await loadPoll(txid)).votes).toBe(2)
  expect((await check(txid, address)).mine?.ok).toBe(true)
})

test('a registrar gets no ballot if it signs with another key, which could mark its voters', async () => {
  be('asker')
  const { txid } = await publish({ mode: 'encrypted' })
  network.apps.polls.trick = 'another key'
  be('voter')
  await expect(castVote(await loadPoll(txid), [0])).rejects.toThrow('a different key from the one this poll names')
})

test('two people on one phone can cast sealed votes, and each reveals their own', async () => {
  be('asker')
  const { txid } = await publish({ mode: 'sealed', multi: true, max: 2 })
  const poll = await loadPoll(txid)
  be('ann')
  await castVote(poll, [0, 2])
  // The network refuses this vote, so it is not the one that she reveals at the end.
  network.fault('reader', { refuse: { status: 400 }, only: 'sponsor', times: 1 })
  await expect(castVote(poll, [1])).rejects.toThrow()
  be('bob')
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  await expect(castVote(poll, [0])).rejects.toThrow('no room left')
  full.mockRestore()
  await castVote(poll, [1])
  expect((await loadPoll(txid)).counts).toBeUndefined()
  close(txid)
  for (const name of ['ann', 'bob']) {
    be(name)
    await revealVote(await loadPoll(txid))
  }
  expect((await loadPoll(txid)).counts).toEqual([1, 1, 1])
})

test.each(['open', 'sealed'] as const)(
  'a vote after the close is not sent, and the voter is told so (%s)',
  async (mode) => {
    be(`asker of one that ends, ${mode}`)
    const { txid } = await publish({ mode })
    const seen = await loadPoll(txid)
    close(txid)
    const { address } = be('somebody who is late')
    await expect(castVote(seen, [1])).rejects.toThrow('Voting is over. Your vote was not sent.')
    expect(standingOf(await loadPoll(txid), address).hasVoted).toBe(false)
  },
)

test('a voter who tries again after the close is told that their earlier vote counts', async () => {
  be('asker of one that somebody votes in twice')
  const { txid } = await publish({ mode: 'open' })
  be('somebody on a broken line')
  const seen = await loadPoll(txid)
  await castVote(seen, [1])
  close(txid)
  await expect(castVote(seen, [1])).rejects.toThrow('Voting is over. Your earlier vote counts.')
})

test('a sealed vote from a lost phone can be revealed on the next one', async () => {
  // A new asker: the same question from the same person in the same second would be the same election.
  be('asker of a sealed one')
  const { txid } = await publish({ mode: 'sealed', multi: true, max: 2 })
  be('ann')
  await castVote(await loadPoll(txid), [0, 2])
  localStorage.clear()
  await recallVote(await loadPoll(txid))
  close(txid)
  await revealVote(await loadPoll(txid))
  expect((await loadPoll(txid)).counts).toEqual([1, 0, 1])
})

test('an election whose answer was lost is finished, not made twice', async () => {
  const { address } = be('a careful asker')
  network.fault('reader', { loseAnswer: true, only: 'sponsor', times: 1 })
  network.fault('fallback-reader', { drop: true, only: 'sponsor', times: 1 })
  await expect(publish({ who: 'invite', invites: 3, mode: 'encrypted' })).rejects.toThrow()
  const [open] = await unfinishedElections()
  if (!open) throw new Error('nothing was kept')
  // "Too often" is not a refusal: the election may exist already, so its codes must not be thrown away.
  network.fault('reader', { refuse: { status: 429 }, only: 'sponsor', times: 1 })
  await expect(finishElection(open, () => {})).rejects.toThrow()
  const { txid, codes } = await finishElection(open, () => {})
  expect(codes).toHaveLength(3)
  expect((await invitationsOf(txid))?.codes).toEqual(codes)
  expect((await readPolls(address)).map((poll) => poll.txid)).toEqual([txid])
  expect(await unfinishedElections()).toEqual([])
})

test.each([
  ['was written', { loseAnswer: true }],
  ['never arrived', { drop: true }],
])('an election that %s is finished an hour later, with its codes', async (_, trouble) => {
  const { address } = be(`an asker whose network went: ${Object.keys(trouble)}`)
  network.fault('reader', { ...trouble, only: 'sponsor', times: 1 })
  network.fault('fallback-reader', { drop: true, only: 'sponsor', times: 1 })
  await expect(publish({ who: 'invite', invites: 3, mode: 'encrypted' })).rejects.toThrow()
  const [open] = await unfinishedElections()
  if (!open) throw new Error('nothing was kept')
  // The reader only takes what was signed just now, so after an hour it has to be signed again.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  try {
    const { txid, codes } = await finishElection(open, () => {})
    expect(codes).toHaveLength(3)
    expect((await invitationsOf(txid))?.codes).toEqual(codes)
    expect(await readPolls(address)).toHaveLength(1)
  } finally {
    vi.useRealTimers()
  }
})

test('an unfinished election can only be signed again by the wallet that asked it', async () => {
  const { address } = be('an asker with two wallets')
  network.fault('reader', { drop: true, only: 'sponsor', times: 1 })
  network.fault('fallback-reader', { drop: true, only: 'sponsor', times: 1 })
  await expect(publish({ who: 'invite', invites: 3 })).rejects.toThrow()
  const [open] = await unfinishedElections()
  if (!open) throw new Error('nothing was kept')
  const other = be('the other wallet')
  expect(await unfinishedElections()).toEqual([])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  try {
    await expect(finishElection(open, () => {})).rejects.toThrow('You asked this with another wallet.')
    expect(await readPolls(other.address)).toEqual([])
    be('an asker with two wallets')
    const { txid } = await finishElection(open, () => {})
    expect((await readPolls(address)).map((poll) => poll.txid)).toEqual([txid])
  } finally {
    vi.useRealTimers()
  }
})
