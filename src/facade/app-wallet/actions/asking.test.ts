// What the user reads before a page's payment goes out.
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { inscriptionBefore } from '#chain/scripts/inscriptions/write.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import { lockV2Hex } from '#chain/scripts/listings/ordlock-v2.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { openChain, stranger } from '#engine/payments/on-chain.testing.ts'
import { makeSigil, sigilScript } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { SITE, walletForPage } from '../app-wallet.testing.ts'

let network: Network
/**
 * The empty object only gives the variables their types. They are undefined until `beforeEach`
 * fills them with a fresh wallet, so `asked` has no questions from an earlier test.
 */
let { wallet, asked, user, call } = {} as Awaited<ReturnType<typeof walletForPage>>

beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
beforeEach(async () => {
  ;({ wallet, asked, user, call } = await walletForPage(network, 100_000))
  user.answer = () => ({ approved: false })
})

const lockTo = (address: string) => toHex(p2pkhScript(address))
/**
 * The user declines, so nothing is paid, and the text of the first question comes back. If no
 * question was asked, it is empty and the caller's check fails.
 */
const reasonFor = async (args: object) => {
  await expect(call('createAction', args)).rejects.toThrow('declined')
  return asked[0]?.reason ?? ''
}

test('the question names the receiver of the most money first, whichever the page puts first', async () => {
  const friends = await Promise.all([stranger(), stranger(), stranger()])
  const thief = await stranger()
  // The thief is last in the page's order but gets 50,000 satoshis, against 1 for each friend. Of
  // the four receivers, the question names three and counts the fourth.
  const outputs = [...friends, thief].map((to, i) => ({ lockingScript: lockTo(to), satoshis: i === 3 ? 50_000 : 1 }))
  expect(await reasonFor({ outputs })).toContain(`to ${thief}, ${friends[0]}, ${friends[1]} and 1 more`)
})

test('if a page would take tokens that the user has for sale, the question names them', async () => {
  const { cancel, seller } = lockAddressFor(wallet)
  const transfer = { p: 'bsv-20', op: 'transfer', id: `${'cd'.repeat(32)}_0`, amt: '50' }
  const lock = fromHex(lockV2Hex(cancel, lockTo(seller), 9_000))
  const script = inscriptionBefore(lock, 'application/bsv-20', utf8(JSON.stringify(transfer)))
  // The wallet is not refreshed after this payment, so the question cannot rely on a fresh read of
  // its holdings.
  const { txid } = network.main.pay([{ script, satoshis: 1 }])
  const outputs = [{ lockingScript: lockTo(await stranger()), satoshis: 1 }]
  expect(await reasonFor({ outputs, inputs: [{ outpoint: `${txid}.0` }] })).toContain('50 of coin cdcdcdcd of yours')
})

test('a page cannot hide that a Sigil goes to somebody else by sending a similar one back', async () => {
  const collectionId = '7e'.repeat(32)
  // The two Sigils share name and collection and differ just in their number, so a check by name
  // alone would take one for the other.
  const sigil = (number: number) => ({ metadata: { name: 'Taco', number }, collectionId })
  const { address } = await wallet.receiveAddress()
  const thief = await stranger()
  const outpoint = makeSigil(network.main, address, sigil(12)).replace('_', '.')
  // The lookalike #99 goes back to the user with 1,000 satoshis, and the real #12 goes to the
  // thief with 0. The question must therefore name both addresses as possible receivers.
  const outputs = [
    { lockingScript: toHex(sigilScript(address, sigil(99))), satoshis: 1_000 },
    { lockingScript: toHex(sigilScript(thief, sigil(12))), satoshis: 0 },
  ]
  const reason = await reasonFor({ outputs, inputs: [{ outpoint, sigilCollectionId: collectionId }] })
  expect(reason).toContain(`(the Sigil Taco #12 to ${thief} or ${address})`)
})

test('a page cannot spend an output twice by writing its number in two ways', async () => {
  const [coin] = wallet.utxos
  // Read as numbers, both spellings mean output 0. The second is refused for its form, so the coin
  // cannot be counted twice.
  const inputs = ['0', '00'].map((n) => ({ outpoint: `${coin?.txid}.${n}` }))
  const outputs = [{ lockingScript: lockTo(await stranger()), satoshis: 1 }]
  await expect(call('createAction', { outputs, inputs })).rejects.toThrow('not a valid outpoint')
})

test('a page that keeps asking is soon declined without a question, but other sites can still ask', async () => {
  const outputs = [{ lockingScript: lockTo(await stranger()), satoshis: 1 }]
  // A page gets the same error whether the user was asked or not. Only the number of questions
  // shows that the later calls were declined without one.
  for (let i = 0; i < 30; i++) await expect(call('createAction', { outputs })).rejects.toThrow('declined')
  expect(asked.length).toBeLessThan(15)
  await expect(call('createAction', { outputs }, `www.${SITE}`)).rejects.toThrow('declined')
  expect(asked.at(-1)?.originator).toBe(`www.${SITE}`)
})
