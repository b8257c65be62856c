/*
 * Checks when `agreeToPiece` asks the user before a purchase, by comparing what a piece on the
 * chain says with what it is sold as. One test network serves the whole file: `inscribe` puts a
 * piece on it, and `buy` runs the check with a dialog that records each question and answers no.
 * The tests then compare the recorded questions. This import stays first because modules are
 * evaluated in order, and the ones below should find its setup in place.
 */
import '../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { setHosts } from '#common/hosts.ts'
import { phone, usePhone as putPhone } from '#phone/phone.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { person } from '../../../test/person.ts'
import { agreeToPiece, type SoldAs } from './sold-as.ts'

const PRICE = 40_000_000
const ann = person('ann')
let network: Network
let questions: string[]
/**
 * Does nothing at first, so the cleanup also works after a test that failed before it reached
 * `buy`.
 */
let putBack = () => {}

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
// Runs after failed tests too, so a fault set in one test doesn't reach the next.
afterEach(() => {
  putBack()
  network.fault('ordinals', null)
})
afterAll(() => network.close())

/**
 * `map` is spread last, so a case can replace `app` or `type`. The inscription is the only output
 * asked for, with 1 satoshi, and the returned outpoint names output 0.
 */
function inscribe(map: Record<string, string>): string {
  const script = inscriptionScriptHex(ann.address, 'text/plain', utf8('nothing'), { app: 'a', type: 'ord', ...map })
  return `${network.main.pay([{ script: fromHex(script), satoshis: 1 }]).txid}_0`
}

/** Runs the check that comes before a purchase, and answers every question with no. Returns the questions. */
async function buy(outpoint: string, sold: Omit<SoldAs, 'name'>): Promise<string[]> {
  // Emptied on each call, because one test calls `buy` several times and compares each result
  // alone.
  questions = []
  const confirm = async ({ message }: { message: string }) => {
    questions.push(message)
    return false
  }
  putBack = putPhone({ dialogs: { ...phone.dialogs, confirm } })
  const agreed = agreeToPiece(outpoint, PRICE, { name: 'It', ...sold })
  // A refusal must say that nothing was paid. If no question comes up, the check may simply
  // resolve; this handler is then skipped, and the list stays empty.
  await agreed.catch((error: Error) => expect(error.message).toContain('nothing was paid'))
  return questions
}

const OWL = { name: 'Tide Owls #7', subTypeData: JSON.stringify({ collectionId: 'owls', mintNumber: 7 }) }
const TWO = { name: 'User Number 2' }
// Each row holds the piece's data, what it is sold as, and a part of the expected question, or
// null for none. A number can be shown by name, handle or collection. Titles match despite case or
// outer spaces, but the place has to fit: owl 7 sold as place 1 raises a question.
test.each<[Record<string, string>, Omit<SoldAs, 'name'>, asked: string | null]>([
  [TWO, { number: 2 }, null],
  [{ p: 'morvik-handle', number: '2' }, { number: 2 }, null],
  [
    { name: 'Two', subTypeData: JSON.stringify({ collectionId: NUMBERS_COLLECTION_ID, mintNumber: 2 }) },
    { number: 2 },
    null,
  ],
  [{ name: 'nothing' }, { number: 2 }, 'this is something else: “nothing”'],
  [{}, { number: 2 }, 'a piece without a name'],
  [{ name: 'User Number 9000' }, { number: 2 }, '“User Number 9000”'],
  [OWL, { title: 'tide owls', place: 7 }, null],
  [OWL, { title: 'Tide Owls', place: 1 }, '“Tide Owls #7”'],
  [{}, { title: 'Tide Owls', place: 7 }, 'a piece without a name'],
  [OWL, { title: '🔥' }, '“Tide Owls #7”'],
  [{ name: '🔥' }, { title: ' 🔥' }, null],
  [{ p: 'morvik-deed', parcel: '7.3' }, { parcel: '7.3' }, null],
  [{ p: 'morvik-deed', parcel: '7.3' }, { parcel: '1.1' }, 'something else'],
  [OWL, { origin: `${'ab'.repeat(32)}_0` }, '“Tide Owls #7”'],
])('a piece with %j that is sold as %j raises the question: %s', async (map, sold, asked) => {
  const said = await buy(inscribe(map), sold)
  // Compares the whole list, so a second question would fail the test as well.
  expect(said).toEqual(asked ? [expect.stringContaining(asked)] : [])
})

test('the user is asked before buying a piece that the index does not know, or that cannot be checked', async () => {
  expect(await buy(`${'ab'.repeat(32)}_0`, { number: 2 })).toEqual([expect.stringContaining('knows no such piece')])
  // A plain payment of 1 satoshi exists on the chain but carries no inscription, and gets the same
  // question as a made-up outpoint.
  const coin = `${network.main.pay(ann.address, 1).txid}_0`
  expect(await buy(coin, { number: 2 })).toEqual([expect.stringContaining('knows no such piece')])
  // Inscribed before the fault is set. This piece passes without a question in the table above, so
  // the question here comes from the failed lookup alone.
  const two = inscribe(TWO)
  network.fault('ordinals', { drop: true })
  expect(await buy(two, { number: 2 })).toEqual([expect.stringContaining('This piece could not be checked')])
})
