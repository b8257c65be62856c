// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sealOf } from '../../../test/samples.ts'
import { publishTod } from './tod-registry.ts'
import { keepTodValue, sealTodValues, todValues } from './tod-values.ts'
import { installTod, listInstalledTods, parseTod, uninstallTod, writeTod } from './tods.ts'

/**
 * The active identity. The fakes read it through functions at each call, so assigning it switches
 * identity in the middle of a test. It is not reset between tests, so a test that changes it has
 * to put "ann" back.
 */
let me = 'ann'
beforeEach(() => {
  localStorage.clear()
  fakeFacade({ wallet: { identityAddress: () => ({ address: me, pub: '02' }), varnokKept: sealOf(() => me) } })
})

/**
 * The "-->" in the title would end the describing comment too early if writeTod did not escape
 * each ">" in the JSON.
 */
const tea = { name: 'tea-timer', title: 'Tea --> timer', glyph: '🍵', about: 'three teas', page: '<h1>Tea</h1>' }

test('a small app can be read from its page, and written back unchanged', () => {
  const page = writeTod(tea)
  expect(parseTod(page)).toEqual({ ...tea, page })
  // The page already begins with a describing comment here. writeTod has to replace it, not put a
  // second one in front.
  expect(writeTod(parseTod(page))).toBe(page)
})

// The first and last texts fail at the HEAD pattern, the last because its comment never closes.
// The two in between match it, but fail the checks on name and title.
test.each([
  ['<h1>Tea</h1>', 'its first line does not name it'],
  ['<!-- tod {"name":"Tea Timer","title":"Tea"} -->', 'a name of lowercase letters'],
  ['<!-- tod {"name":"tea","title":" "} -->', 'needs a title'],
  ['<!-- tod {"name":"tea"', 'its first line does not name it'],
])('%s is not a small app', (text, why) => expect(() => parseTod(text)).toThrow(why))

test('the data of a small app is its own, survives a new version, and is deleted with the app', async () => {
  installTod(tea)
  installTod({ ...tea, name: 'other', title: 'A first one' })
  // Plain assignment of "__proto__" to an object would set its prototype and lose the value, so
  // this name shows that todValues creates real properties.
  await keepTodValue('tea-timer', '__proto__', 'green')
  await keepTodValue('other', 'tea', 'black')
  // A small app from a stranger can have the same name as one of the user's.
  const other = `${'ab'.repeat(32)}_0`
  expect(() => installTod({ ...tea, title: 'Tea 2' }, other)).toThrow('would read what it saved')
  // Replacing the app changes its page and its list entry, but leaves its values, which are stored
  // by name.
  installTod({ ...tea, title: 'Tea 2' }, other, true)
  expect(listInstalledTods().map(({ title }) => title)).toEqual(['A first one', 'Tea 2'])
  expect(Object.entries(await todValues('tea-timer'))).toEqual([['__proto__', 'green']])
  await keepTodValue('other', 'book', 'x'.repeat(150_000))
  // Together with "book", this makes over 300,000 characters, more than the 200,000 allowed. The
  // refused entry is taken out again, so "black" stays.
  await expect(keepTodValue('other', 'tea', 'y'.repeat(150_000))).rejects.toThrow('no room left')
  expect((await todValues('other')).tea).toBe('black')
  // Both saves are started before either is sealed. The first must succeed although the entry
  // behind it is too large, and the refusal of the second must bring back "white", not "black".
  const next = [keepTodValue('other', 'tea', 'white'), keepTodValue('other', 'tea', 'y'.repeat(150_000))]
  expect((await Promise.allSettled(next)).map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
  expect((await todValues('other')).tea).toBe('white')
  uninstallTod('tea-timer')
  uninstallTod('other')
  expect(Object.entries(localStorage).filter(([, value]) => value !== '[]')).toEqual([])
})

test('a small app cannot fill the device while its values wait to be sealed', async () => {
  // The calls run up to their first wait one after another: "a" and "b" bring the waiting count to
  // 300,000, so "c" and "d" are refused before they are stored.
  const values = ['a', 'b', 'c', 'd'].map((name) => keepTodValue('tea-timer', name, name.repeat(150_000)))
  const kept = Promise.allSettled(values)
  expect(localStorage.getItem('quenrix.tod.values.tea-timer')?.length).toBeLessThan(400_000)
  expect((await kept).map(({ status }) => status)).toContain('rejected')
  // Works only if the waiting count went down again after the saves above, the failed ones
  // included.
  await keepTodValue('tea-timer', 'e', 'green')
})

test('a small app that is removed while its values are sealed leaves none to the next one of its name', async () => {
  for (const name of ['pin', 'key']) await keepTodValue('tea-timer', name, 'old')
  let saved: Promise<void> | undefined
  const seal = sealOf(() => me)
  fakeFacade({
    wallet: {
      identityAddress: () => ({ address: me, pub: '02' }),
      varnokKept: (what, text) => {
        // Removes the app while the change to "pin" is being encrypted, and saves a value for the
        // next app of that name. The check on `saved` lets this happen once; otherwise the sealing
        // of "tea" would remove the app again.
        if (what === 'seal' && !saved) {
          uninstallTod('tea-timer')
          saved = keepTodValue('tea-timer', 'tea', 'green')
        }
        return seal(what, text)
      },
    },
  })
  await keepTodValue('tea-timer', 'pin', 'older')
  await saved
  // The interrupted change had already read "pin" and "key", and must not write them back.
  expect(await todValues('tea-timer')).toEqual({ tea: 'green' })
})

test('what a small app saved just before the app closed is sealed later, and each identity has its own', async () => {
  localStorage.setItem('quenrix.tod.values.tea', '[["green","two minutes"]]')
  await sealTodValues()
  expect(JSON.stringify(localStorage)).not.toContain('minutes')
  me = 'bob'
  expect(await todValues('tea')).toEqual({})
  // The value is stored at once, since the app may be closed before it is encrypted.
  void keepTodValue('rice', 'white', 'twelve')
  // Read without waiting for the save, so this sees the value as it is before encryption.
  expect(localStorage.getItem('quenrix.tod.values.rice')).toContain('twelve')
  await keepTodValue('tea', 'black', 'four')
  me = 'ann'
  // Bob's save went under the same storage key, and must not have replaced what Ann had there.
  expect(await todValues('tea')).toEqual({ green: 'two minutes' })
})

test('a small app that is paid for is published, even if the device has no room to install it', async () => {
  const outpoint = `${'ab'.repeat(32)}_0`
  fakeFacade({ wallet: { inscribe: { txid: 'ab'.repeat(32), outpoint, rawTx: '' } } })
  // Makes each write fail, so installTod throws after the app is already inscribed. publishTod
  // must still return the outpoint.
  const setItem = () => {
    throw new Error('full')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem, removeItem: () => {} })
  expect(await publishTod(tea)).toEqual({ outpoint, isInstalled: false })
  vi.unstubAllGlobals()
})
