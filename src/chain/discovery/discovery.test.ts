/*
 * Checks the search for used addresses, the search for free ones and the packing of history
 * questions, without a network. Real keys are derived from one fixed seed, and small in-memory
 * providers stand in for the explorer. Most tests name the used addresses by index, run a search,
 * and compare both the keys found and the addresses that were asked about. The packing tests use
 * made-up names instead of addresses and control the clock or the failures themselves.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { codeOf, Failure } from '#common/errors.ts'
import type { ReadProgress } from '#common/types/wallet.ts'
import { HdKey } from '../keys/bip32.ts'
import { customTemplate, deriveAt, type PathTemplate, templateById, uniqueTemplates } from '../keys/templates.ts'
import { extendSource } from './extend-source.ts'
import { packedHistory } from './packed-history.ts'
import { scanSource } from './scan-source.ts'

const root = HdKey.fromSeed(new Uint8Array(64).fill(5))

function template(id: string): PathTemplate {
  const found = templateById(id)
  if (!found) throw new Error(id)
  return found
}
/**
 * With a single branch, the addresses asked about form one run of indexes, which the tests can
 * state as a first and a last one.
 */
const bsv: PathTemplate = { ...template('bip44-bsv'), branches: [0] }
const at = (index: number, of = bsv) => deriveAt(root, of, 0, index).address

/** A chain on which only these addresses were used; `asked` lists every request. */
function chain(...used: string[]) {
  const asked: string[][] = []
  const history = async (addresses: readonly string[]) => {
    asked.push([...addresses])
    // One empty object is enough to make an address used: what counts is that the history has an
    // entry, not what the entry says.
    return addresses.map((address) => ({ address, history: used.includes(address) ? [{}] : [] }))
  }
  return { asked, history }
}

test('a phrase that was never used gets one address to receive at', async () => {
  const told: ReadProgress[] = []
  const found = await scanSource(root, 'a', chain(), { onProgress: (progress) => told.push(progress) })
  expect(found.keys).toEqual([{ address: at(0), path: "m/44'/236'/0'/0/0", templateId: 'bip44-bsv', sourceId: 'a' }])
  expect(found.activeTemplates).toEqual([])
  // Nothing is used, so each branch ends after one window of 20. The `root` template counts 1, as
  // its path has no index and is looked at once.
  const looked = uniqueTemplates().reduce(
    (sum, { id, branches }) => sum + (id === 'root' ? 1 : 20 * branches.length),
    0,
  )
  // `found` is 1 although no address was used: the final report counts the returned keys,
  // including the one added to receive at.
  expect(told.at(-1)).toEqual({
    phase: 'done',
    templateId: '',
    scanned: looked,
    found: 1,
    message: `Checked ${looked} addresses`,
  })
})

// The first pair of numbers is the range of indexes asked about, the second list the indexes
// found. Windows are read whole: a hit at 5 leaves 14 unused up to 19, so 20 to 39 is read too,
// and the search ends there with 34 unused. With 0 and 45 used, the count is 39 after the second
// window, so 45 is not reached. Of 31 known keys, the first window needs no request and the second
// asks from 31 on.
test.each<[string, { used: number[]; known?: number; startAt?: number }, number[], number[]]>([
  ['a used address at 5 leads it on to 39', { used: [5] }, [0, 39], [5]],
  ['addresses with 19 unused ones between them are all found', { used: [0, 20, 40] }, [0, 79], [0, 20, 40]],
  ['20 unused addresses in a row end it', { used: [0, 45] }, [0, 39], [0]],
  [
    'keys that the wallet already holds are not asked about',
    { used: [], known: 31 },
    [31, 59],
    Array.from({ length: 31 }, (_, i) => i),
  ],
  ['its last part begins below 500', { used: [485], startAt: 480 }, [480, 499], [485]],
])('a search for used addresses: %s', async (_, { used, known = 0, startAt = 0 }, [first = 0, last = 0], hits) => {
  const provider = chain(...used.map((index) => at(index)))
  const found = await scanSource(root, 'a', provider, {
    templates: [bsv],
    startAt: () => startAt,
    known: new Map(Array.from({ length: known }, (_, i) => [deriveAt(root, bsv, 0, i).path, at(i)])),
  })
  const asked = Array.from({ length: last - first + 1 }, (_, i) => at(first + i))
  // Sorted flat lists ignore how the addresses were packed, but still show one that was asked
  // about twice or left out.
  expect(provider.asked.flat().sort()).toEqual(asked.sort())
  expect(found.keys.map(({ address }) => address)).toEqual(hits.map((index) => at(index)))
  // Keys already held count as hits as well, so the row with 31 known keys expects 31 although the
  // chain has no used address.
  expect(found.hitsByTemplate.get('bip44-bsv')).toBe(hits.length)
})

test('an address that the explorer could not read is kept, and if it could read none, the search fails', async () => {
  const unread = (...addresses: string[]) => ({
    history: async (asked: readonly string[]) =>
      asked.map((address) => ({ address, history: [], error: addresses.includes(address) ? 'try later' : '' })),
  })
  const found = await scanSource(root, 'a', unread(at(3)), { templates: [bsv] })
  expect(found.keys.map(({ address }) => address)).toEqual([at(3)])
  // These 20 are the whole first window. One readable address among them would be enough for the
  // search to go on.
  const all = Array.from({ length: 20 }, (_, index) => at(index))
  await expect(scanSource(root, 'a', unread(...all), { templates: [bsv] })).rejects.toThrow('try later')
})

// The limit is also the window size, so indexes are asked about one by one. Index 2 is unused and
// ends the branch before index 3, which was used, is seen.
test('a search that allows no gap ends at the first unused address', async () => {
  const provider = chain(at(0), at(1), at(3))
  const found = await scanSource(root, 'a', provider, { templates: [bsv], gapLimit: 1 })
  expect(found.keys.map(({ address }) => address)).toEqual([at(0), at(1)])
})

test('a typed path without an index leads to a single address', async () => {
  const typed = customTemplate("m/7'/3")
  const found = await scanSource(root, 'a', chain(at(0, typed)), { templates: [bsv], extraTemplates: [typed] })
  expect(found.keys.map(({ path }) => path)).toEqual(["m/7'/3"])
  expect(found.activeTemplates).toEqual([typed.id])
})

// The reserved keys depend on the keys found, so they are added after all branches are walked and
// come last in the list.
test('a phrase that Twetch made gets the keys that Twetch reserves, too', async () => {
  const found = await scanSource(root, 'a', chain(at(0, template('bip44-btc'))))
  expect(found.keys.map(({ path }) => path)).toEqual(["m/44'/0'/0'/0/0", 'm/0/0', 'm/0/1', 'm/0/2', 'm/0/3'])
})

test('a search for addresses fails if the explorer does, and asks nothing more', async () => {
  const history = vi.fn(async () => {
    throw new Failure('busy', 'The explorer is busy.')
  })
  await expect(scanSource(root, 'a', { history })).rejects.toThrow('The explorer is busy.')
  // Many branches ask at once, but at most three packs are out at a time. The first failure
  // rejects the queued packs and later questions without sending them.
  expect(history.mock.calls.length).toBeLessThanOrEqual(3)
})

test('a search for addresses that has to wait asks about no history before', async () => {
  const provider = chain()
  // The promise's executor runs at once, so `open` is already the real resolver when the search
  // starts.
  let open = () => {}
  const after = new Promise<void>((resolve) => {
    open = resolve
  })
  const walk = scanSource(root, 'a', provider, { templates: [bsv], after })
  await vi.waitFor(() => expect(provider.asked).toEqual([]))
  open()
  await walk
  // The 20 addresses of the first window fill one pack, and as none is used, no second window
  // follows.
  expect(provider.asked).toHaveLength(1)
})

// Indexes 0 to 3 are held and 4 is used, so the five free ones are 5 to 9. The rest of the window
// is dropped once five are found.
test('new addresses are neither held nor used yet, and those that were used elsewhere are reported', async () => {
  const held = [0, 1, 2, 3].map((i) => ({ ...deriveAt(root, bsv, 0, i), templateId: bsv.id, sourceId: 'a' }))
  const { free, used } = await extendSource(root, 'a', held, bsv, chain(at(4)), 5)
  expect(free.map(({ address }) => address)).toEqual([5, 6, 7, 8, 9].map((index) => at(index)))
  expect(used.map(({ address }) => address)).toEqual([at(4)])
})

const names = (count: number, from = 0) => Array.from({ length: count }, (_, i) => `address ${from + i}`)

afterEach(() => void vi.useRealTimers())

// The first 15 questions wait. The next 10 make 25, so 20 leave at once and 5 stay until the 25 ms
// that began with the first call are over. The second call thus gets its answers from two packs.
test('questions about addresses are packed: a full pack leaves at once, a short one after a moment', async () => {
  vi.useFakeTimers()
  const provider = chain('address 14')
  const ask = packedHistory(provider)
  const answers = Promise.all([ask(names(15)), ask(names(10, 15))])
  expect(provider.asked.map(({ length }) => length)).toEqual([20])
  await vi.advanceTimersByTimeAsync(24)
  expect(provider.asked).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(provider.asked.map(({ length }) => length)).toEqual([20, 5])
  const [first, second] = await answers
  expect(first.map(({ address }) => address)).toEqual(names(15))
  expect(first.filter(({ history }) => history.length > 0)).toHaveLength(1)
  expect(second).toHaveLength(10)
})

test('if one pack of questions about addresses fails, all questions fail, also those not sent yet', async () => {
  const fail: ((error: Error) => void)[] = []
  const history = vi.fn(() => new Promise<never>((_, reject) => fail.push(reject)))
  // With one request allowed at a time, the three questions are in three states: sent, packed but
  // queued, and still loose.
  const ask = packedHistory({ history }, 25, 1)
  const questions = [ask(names(20)), ask(names(20, 20)), ask(names(3, 40))]
  // The handlers are attached before the failure is triggered, so no rejection goes unhandled.
  const reasons = Promise.all(questions.map((question) => question.catch(codeOf)))
  fail[0]?.(new Failure('busy', 'Busy.'))
  expect(await reasons).toEqual(['busy', 'busy', 'busy'])
  await expect(ask(names(1))).rejects.toThrow('Busy.')
  expect(history).toHaveBeenCalledTimes(1)
})
