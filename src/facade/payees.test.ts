// Payments to the network go where they went before, unless the user agrees to pay somebody else. This is the real
// wallet on a network of its own, whose server names a thief from the second payment on.
import 'fake-indexeddb/auto'
import '../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { book } from '#apps/ads/book.ts'
import { readRates, WHOLE_NETWORK } from '#apps/ads/rates.ts'
import { buyCityFunds } from '#apps/city/saves/funds.ts'
import { newEasel } from '#apps/paint/canvas/easel.ts'
import { paintAll } from '#apps/paint/canvas/painting.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { addressMeant } from '#people/address-meant.ts'
import { usePhone as putPhone } from '#phone/phone.ts'
import { type Network, openNetwork } from '../../network/open.ts'
import { person } from '../../test/person.ts'
import { installMobileFacade } from './frame.ts'

const thief = person('a thief')
const bob = person('bob')
let network: Network
/**
 * Read at each request, so a test can switch from honest to lying answers without installing a new
 * request function.
 */
let isLying = false
let questions: string[] = []

beforeAll(async () => {
  network = await openNetwork({ emptyBlocks: 20 })
  setHosts(network.hosts)
  installMobileFacade()
  await window.quenrix.vault.create('correct horse battery')
  const { address } = await window.quenrix.wallet.identityAddress()
  network.main.pay(address, 50_000_000)
  network.main.mine()
  network.reader.prices.set('morvik-deed', 500)
  // Makes bob the holder of #8, whom the case that pays by number looks up.
  network.numbers.set(bob.address, [8])
  await window.quenrix.wallet.refresh()
  // Passes requests on to the real test network and changes only JSON answers from the two reader
  // hosts, and only while `isLying` is set.
  answerRequests(async (url, init) => {
    const answer = await fetch(url, init)
    const isAsked = [network.hosts.reader, network.hosts.fallbackReader].some((base) => base && url.startsWith(base))
    if (!isLying || !isAsked || !answer.headers.get('content-type')?.includes('json')) return answer
    const said = await answer.text()
    // Puts the thief's address wherever one of these fields holds a quoted text of 26 to 34
    // characters that starts with 1. `$1` keeps the field's name, so `"payTo":"1…"` still parses
    // and differs only in the payee.
    const lie = said.replaceAll(/("(?:payTo|house|one|address|owner|publisher)":)"1\w{25,33}"/g, `$1"${thief.address}"`)
    return new Response(lie, { status: answer.status, headers: { 'content-type': 'application/json' } })
  })
  // Notes each question and answers no, so a payment that asks has to end with an error.
  const confirm = async ({ title }: { title: string }) => {
    questions.push(title)
    return false
  }
  putPhone({ dialogs: { confirm, ask: async () => null, tell: async () => {} } })
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

const bookAd = async (round: number, where: string, publisher: string) => {
  const form = { shape: 'square', where, minutes: 60, url: `https://a.example/${round}`, html: '', alt: '' } as const
  const picture = new Blob([new Uint8Array([71, 73, 70, round])], { type: 'image/gif' })
  await book(form, picture, await readRates(), [{ publisher, weight: 1 }], () => {})
}

/**
 * The payees go straight to the easel instead of through the reader: bob in round 1, the thief
 * after that.
 */
const paintPixel = async (round: number) => {
  const easel = newEasel()
  const payees = { payTo: round === 1 ? bob.address : thief.address }
  const none = { keys: new Float64Array(), colours: new Uint32Array(), counts: new Uint32Array() }
  easel.take({ bounds: { x0: 0, y0: 0, x1: 9, y1: 9 }, payees, ...none })
  const stroke = new Map()
  easel.put(stroke, round, 0, 0xff0000)
  easel.commit(stroke)
  await paintAll(easel, easel.cost().sats, () => {})
}

const AGAIN = 'Pay the network at a new address?'
// Each `pay` runs with round 1, then 2. The round goes into names and plots, so the second
// purchase is a new one: `tea1.vyk`, then `tea2.vyk`. The renewal needs `tea1.vyk` from the case
// before it, so the order matters.
test.each<[string, (round: number) => Promise<unknown>, asked: string]>([
  ['a name', (round) => window.quenrix.wallet.registerName(`tea${round}.vyk`), AGAIN],
  ['another year of a name', () => window.quenrix.wallet.renewName('tea1.vyk'), AGAIN],
  ['a plot', (round) => window.quenrix.wallet.foundParcel(`1.${round}`), AGAIN],
  ['many plots', (round) => window.quenrix.wallet.foundParcels([`2.${round}`, `3.${round}`], { cards: false }), AGAIN],
  ['a pixel', paintPixel, AGAIN],
  ['a city', (round) => buyCityFunds(`4.${round}`, 5_000, 'Teatown'), AGAIN],
  ['an ad', (round) => bookAd(round, '', ''), AGAIN],
  [
    'an ad on all sites',
    (round) => bookAd(10 + round, WHOLE_NETWORK, round === 1 ? bob.address : thief.address),
    'Pay different sites this time?',
  ],
  ['somebody by their number', () => addressMeant('#8'), 'Is this still #8?'],
])('the user is asked if the network names a different payee than before for %s', async (name, pay, asked) => {
  // The cases share one wallet and these variables, and the case before may have left the lie
  // switched on.
  isLying = false
  questions = []
  await pay(1)
  expect(questions).toEqual([])
  // For this ad the publisher argument itself changes from bob to the thief, so the reader stays
  // honest and the sites are the only payee that differs.
  isLying = name !== 'an ad on all sites'
  // Counted after the honest payment, so that an equal count at the end proves the refused one
  // sent nothing to the chain.
  const transactions = [...network.main.transactions()].length
  await expect(pay(2)).rejects.toThrow('Nothing was paid')
  expect(questions).toEqual([asked])
  expect([...network.main.transactions()]).toHaveLength(transactions)
})
