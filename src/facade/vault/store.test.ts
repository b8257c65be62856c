import { expect, test, vi } from 'vitest'
import type { Files } from '#phone/files.ts'
import { memoryFiles } from '#phone/memory-files.testing.ts'
import { makeVaultStore } from './store.ts'

const wallet = (name: string) => JSON.stringify({ version: 1, ciphertext: name })
const nameOf = (opened: { file: { ciphertext: string } } | null) => opened?.file.ciphertext ?? null

const OLD = wallet('old')
const BEFORE = wallet('before')

/** Returns a device that lost power at one step of a save, and has power again. */
async function afterCut(step: number, how: 'before' | 'half-written') {
  const files = memoryFiles({ 'vault.json': OLD, 'vault.backup.json': BEFORE })
  const store = makeVaultStore(files)
  files.cutAt(step, how)
  const saved = await store.save(wallet('new')).then(
    () => true,
    () => false,
  )
  files.powerOn()
  return { files, saved }
}

test.each([1, 2, 3, 4, 5])('if the power fails at step %i of a save, the old or the new wallet opens', async (step) => {
  for (const how of ['before', 'half-written'] as const) {
    const { files, saved } = await afterCut(step, how)
    const opened = nameOf(await makeVaultStore(files).open())
    expect(saved ? ['new'] : ['old', 'new']).toContain(opened)
    // And the next save works from there.
    await makeVaultStore(files).save(wallet('later'))
    expect(nameOf(await makeVaultStore(files).open())).toBe('later')
  }
})

const states = { ok: (name: string) => wallet(name), bad: () => '{"version":1,"ciph', missing: () => null }
type State = keyof typeof states

/** States of the vault file, the next copy and the backup, and which of the three opens. */
const cases: [vault: State, next: State, backup: State, opens: string | null][] = [
  ['ok', 'ok', 'ok', 'vault'],
  ['ok', 'bad', 'bad', 'vault'],
  ['ok', 'missing', 'missing', 'vault'],
  ['bad', 'ok', 'ok', 'next'],
  ['bad', 'ok', 'missing', 'next'],
  ['bad', 'bad', 'ok', 'backup'],
  ['bad', 'missing', 'ok', 'backup'],
  ['bad', 'bad', 'bad', 'unreadable'],
  ['bad', 'missing', 'missing', 'unreadable'],
  ['missing', 'ok', 'ok', 'next'],
  ['missing', 'ok', 'missing', 'next'],
  ['missing', 'bad', 'ok', 'backup'],
  ['missing', 'bad', 'bad', 'unreadable'],
  ['missing', 'bad', 'missing', null],
  ['missing', 'missing', 'ok', null],
  ['missing', 'missing', 'missing', null],
]

test.each(cases)('vault %s, next copy %s, backup %s: opens %s', async (vault, next, backup, opens) => {
  const texts = {
    'vault.json': states[vault]('vault'),
    'vault.next.json': states[next]('next'),
    'vault.backup.json': states[backup]('backup'),
  }
  const files = memoryFiles(
    Object.fromEntries(Object.entries(texts).filter(([, text]) => text !== null)) as Record<string, string>,
  )
  const opening = makeVaultStore(files).open()
  if (opens === 'unreadable') {
    await expect(opening).rejects.toMatchObject({ name: 'VaultUnreadable', backup })
    return
  }
  expect(nameOf(await opening)).toBe(opens)
  // What opened is the vault file now, and every whole copy is still somewhere.
  if (opens) expect(files.texts.get('vault.json')).toBe(wallet(opens))
  for (const text of Object.values(texts)) if (text?.endsWith('}')) expect([...files.texts.values()]).toContain(text)
})

test('if a save writes too short a file, it fails and the old wallet stays', async () => {
  const files = memoryFiles({ 'vault.json': OLD })
  const store = makeVaultStore({ ...files, size: async (name) => (name === 'vault.next.json' ? 5 : files.size(name)) })
  await expect(store.save(wallet('new'))).rejects.toThrow(/^the new copy came out at 5 of /)
  expect(Object.fromEntries(files.texts)).toEqual({ 'vault.json': OLD })
})

test('restoring a backup, importing a file and starting over keep the earlier files', async () => {
  const files = memoryFiles({ 'vault.json': OLD, 'vault.backup.json': BEFORE })
  const store = makeVaultStore(files)
  await store.restoreBackup()
  expect(nameOf(await store.open())).toBe('before')
  await store.replace(wallet('other'))
  expect(nameOf(await store.open())).toBe('other')
  await store.setAside()
  expect(await store.open()).toBeNull()
  expect([...files.texts.values()].sort()).toEqual([BEFORE, BEFORE, OLD, wallet('other')].sort())
  await expect(store.restoreBackup()).rejects.toThrow('There is no backup on this phone.')
})

/** Makes the first `times` reads of the vault file fail, as on a phone that is short of memory. */
function shortOfMemory(files: Files, times: number): Files {
  let left = times
  const read = async (name: string) => {
    if (name === 'vault.json' && left-- > 0) throw new Error("'readFile' failed with: OutOfMemoryError")
    return files.read(name)
  }
  return { ...files, read }
}

test.each([
  ['a moment', 1, 'old'],
  ['a while', 4, 'before'],
])('a vault file that cannot be read for %s stays where it is', async (_, times, opens) => {
  vi.useFakeTimers()
  const files = memoryFiles({ 'vault.json': OLD, 'vault.backup.json': BEFORE })
  const store = makeVaultStore(shortOfMemory(files, times))
  const opening = store.open('to go on')
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(nameOf(await opening)).toBe(opens)
  expect(Object.fromEntries(files.texts)).toEqual({ 'vault.json': OLD, 'vault.backup.json': BEFORE })

  // `open()` only looks, and finds the vault file again. A wallet that was opened from the older backup must still not
  // be saved over the vault file.
  expect(nameOf(await store.open())).toBe('old')
  const saving = store.save(wallet('new'))
  if (opens === 'old') return saving
  await expect(saving).rejects.toThrow('Lock the wallet and open it again')
  expect(nameOf(await store.open('to go on'))).toBe('old')
  await store.save(wallet('new'))
  expect(nameOf(await store.open())).toBe('new')
})

test.each([
  ['and the disk has room', false],
  ['and the disk is full at first', true],
])(
  'a wallet that was opened from its newest copy is kept, though the older vault file can be read again, %s',
  async (_, isFull) => {
    vi.useFakeTimers()
    const files = memoryFiles({ 'vault.json': OLD, 'vault.next.json': wallet('newer'), 'vault.backup.json': BEFORE })
    const rename = vi.fn(files.rename)
    if (isFull) rename.mockRejectedValueOnce(new Error('There is no room.'))
    const store = makeVaultStore({ ...shortOfMemory(files, 4), rename })
    const opening = store.open('to go on')
    await vi.runAllTimersAsync()
    vi.useRealTimers()
    expect(nameOf(await opening)).toBe('newer')
    if (!isFull) expect(nameOf(await store.open('to go on'))).toBe('newer')
    await store.save(wallet('new'))
    expect(nameOf(await store.open())).toBe('new')
    expect([...files.texts.values()]).toContain(OLD)
  },
)

test('a full device that crashed in a save opens its backup every time', async () => {
  const files = memoryFiles({ 'vault.next.json': states.bad(), 'vault.backup.json': BEFORE })
  const write = () => Promise.reject(new Error('The disk is full.'))
  for (let start = 0; start < 3; start++) {
    const store = makeVaultStore({ ...files, write })
    expect(nameOf(await store.open())).toBe('before')
    await expect(store.save(wallet('new'))).rejects.toThrow('The disk is full.')
  }
})

/** Files in a browser that has no room for the last move of a save until `makeRoom` is called. */
function fullAtTheEnd(files: Files) {
  let isFull = true
  const rename: Files['rename'] = (from, to) =>
    isFull && to === 'vault.json' ? Promise.reject(new Error('There is no room.')) : files.rename(from, to)
  const makeRoom = () => {
    isFull = false
  }
  return { full: { ...files, rename }, makeRoom }
}

test.each(['save', 'replace'] as const)(
  'a wallet file counts as stored, though the browser has no room to move it to its place (%s)',
  async (how) => {
    const files = memoryFiles({ 'vault.json': OLD })
    await makeVaultStore(fullAtTheEnd(files).full)[how](wallet('new'))
    expect(nameOf(await makeVaultStore(files).open())).toBe('new')
  },
)

test.each<[string, (store: ReturnType<typeof makeVaultStore>) => Promise<void>]>([
  ['takes another wallet file', (store) => store.replace(wallet('other'))],
  ['restores the backup', (store) => store.restoreBackup()],
  ['starts over', (store) => store.setAside()],
])('a wallet that was saved without its last move is kept when its user %s', async (_, leave) => {
  const { full, makeRoom } = fullAtTheEnd(memoryFiles({ 'vault.json': OLD }))
  const store = makeVaultStore(full)
  await store.save(wallet('new'))
  makeRoom()
  await leave(store)
  const [since = 0] = await store.keptSince()
  expect(await store.readKept(since)).toBe(wallet('new'))
})

test('a full browser, in which no file can even be moved, opens the newest copy and keeps it', async () => {
  const files = memoryFiles({ 'vault.next.json': OLD, 'vault.backup.json': BEFORE })
  const store = makeVaultStore({ ...files, rename: () => Promise.reject(new Error('There is no room.')) })
  expect(nameOf(await store.open('to go on'))).toBe('old')
  await expect(store.save(wallet('new'))).rejects.toThrow('There is no room.')
  expect(nameOf(await makeVaultStore(files).open())).toBe('old')
})

test('an open wallet is saved again after its files were deleted', async () => {
  const files = memoryFiles()
  const store = makeVaultStore(files)
  await store.save(wallet('old'))
  files.texts.clear()
  await store.save(wallet('new'))
  expect(nameOf(await store.open())).toBe('new')
})

test('two tabs with different wallets do not overwrite each other', async () => {
  const files = memoryFiles()
  const first = makeVaultStore(files)
  await first.save(wallet('first'))
  files.texts.clear()
  const second = makeVaultStore(files)
  await second.save(wallet('second'))
  expect(await first.isInPlace()).toBe(false)
  for (const name of ['first, later', 'first, at last'])
    await expect(first.save(wallet(name))).rejects.toThrow('Another tab has replaced this wallet with its own.')
  await second.save(wallet('second, later'))
  expect(nameOf(await makeVaultStore(files).open())).toBe('second, later')
  const kept = await second.keptSince()
  expect(kept).toHaveLength(1)
  expect(await second.readKept(kept[0] ?? 0)).toBe(wallet('first, at last'))
})

test('a save that worked, though the browser said that it failed, is not taken for another tab', async () => {
  const files = memoryFiles({ 'vault.json': OLD })
  const rename = files.rename
  let isLost = true
  files.rename = async (from, to) => {
    await rename(from, to)
    if (to === 'vault.json' && isLost) throw new Error('Connection to Indexed Database server lost.')
  }
  const store = makeVaultStore(files)
  await store.open('to go on')
  await store.save(wallet('new'))
  isLost = false
  await store.save(wallet('later'))
  expect(nameOf(await makeVaultStore(files).open())).toBe('later')
})

test('a tab that makes its first wallet does not overwrite the one that another tab has just saved', async () => {
  const files = memoryFiles()
  const making = makeVaultStore(files)
  await making.keepOldBackup()
  await makeVaultStore(files).save(wallet('other'))
  await expect(making.save(wallet('new'))).rejects.toThrow('Another tab')
  expect(nameOf(await makeVaultStore(files).open())).toBe('other')
})

test('on a full device, old copies are deleted to make room for the next save', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const files = memoryFiles()
  let room = Number.POSITIVE_INFINITY
  const write: Files['write'] = async (name, text) => {
    const others = [...files.texts].filter(([one]) => one !== name).map(([, { length }]) => length)
    if (others.reduce((sum, length) => sum + length, text.length) > room) throw new Error('The disk is full.')
    await files.write(name, text)
  }
  const store = makeVaultStore({ ...files, write })
  for (const name of ['a', 'b', 'c', 'd', 'e']) {
    await store.save(wallet(name))
    vi.advanceTimersByTime(15_000)
  }
  vi.advanceTimersByTime(60_000)
  room = [...files.texts.values()].reduce((sum, { length }) => sum + length, 0)
  await store.save(wallet('f'))
  vi.useRealTimers()
  expect(nameOf(await store.open())).toBe('f')
})

test('a browser keeps one backup of the wallet, because its writes are on the disk at once', async () => {
  const files = memoryFiles()
  const store = makeVaultStore({ ...files, writtenAt: async () => 0 })
  for (const name of ['one', 'two', 'three', 'four']) await store.save(wallet(name))
  expect(Object.fromEntries(files.texts)).toEqual({
    'vault.json': wallet('four'),
    'vault.backup.json': wallet('three'),
  })
})

test('starting over leaves no copy behind that could come back', async () => {
  const files = memoryFiles()
  const store = makeVaultStore(files)
  for (const name of ['one', 'two', 'three', 'four']) await store.save(wallet(name))
  expect((await files.list()).some((name) => name.startsWith('vault.older-'))).toBe(true)
  await store.setAside()
  await files.write('vault.json', states.bad())
  await expect(store.open()).rejects.toMatchObject({ backup: 'missing' })
})
