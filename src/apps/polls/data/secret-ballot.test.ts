import '../../../../test/page-in-node.ts'
import { LockingScript, Transaction } from '@bsv/sdk'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { G, pointText, randomScalar, times } from '#chain/ballots/group.ts'
import { signBlindly } from '#chain/ballots/token.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { pick } from '#common/json.ts'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { castSecretBallot } from './secret-ballot.ts'

const registrar = randomScalar()
const trustee = randomScalar()
const offered = randomScalar()
const keyText = (key: bigint) => pointText(times(G, key))
const asked = { options: ['Lena', 'Hugo'], tallyKey: keyText(trustee), registrarPk: keyText(registrar) }
const onChain = new Transaction()
onChain.addOutput({
  satoshis: 0,
  lockingScript: LockingScript.fromHex(recordScript('morvik-post', { p: 'morvik-post', poll: asked })),
})
const POLL = { txid: onChain.id('hex'), ...asked }

/** What the registrar gave: the token's signature `s`. `sig` is the signature of the request that got this answer. */
let given: { sig: unknown; s: string } | null
let trouble: 'answers are lost' | 'busy' | null
let putBack: () => void

function registrarSays(body: unknown): Response {
  if (trouble === 'busy') return Response.json({ error: 'One after the other.' }, { status: 429 })
  const isLost = trouble === 'answers are lost' && pick(body, 'step') === '2'
  if (given && !isLost) {
    const isSame = given.sig === pick(body, 'sig')
    return isSame ? Response.json({ s: given.s }) : Response.json({ error: 'You have had yours.' }, { status: 403 })
  }
  if (pick(body, 'step') === '1')
    return Response.json({ R: keyText(offered), registrarPk: POLL.registrarPk, nonce: 'n' })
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
  const vote = castSecretBallot(poll, 1).then(
    ({ txid }) => txid,
    (error: Error) => error.message,
  )
  await vi.runAllTimersAsync()
  return vote
}

test('a registrar that is busy costs nobody the token whose answer was lost', async () => {
  trouble = 'answers are lost'
  await cast()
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
])('a reader that shows %s gets no ballot', async (_, lie) => {
  expect(await cast({ ...POLL, ...lie })).toMatch(/^The network shows this poll differently from what is on chain/)
  expect(given).toBeNull()
})
