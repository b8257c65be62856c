import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import type { AccountSigner } from '#people/web-account/account-signer.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { person } from '../../../../test/person.ts'
import { type Profile, profileOf } from '../../../../test/profiles.ts'
import { normalizeLibraryTree } from './tree.ts'

const load = () => import('./folders.ts')
type Folders = Awaited<ReturnType<typeof load>>
const PIECE = `${'a'.repeat(64)}_0`
const OTHER = `${'b'.repeat(64)}_0`

let network: Network
beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
}, 60_000)
afterAll(() => network.close())
beforeEach(() => localStorage.clear())

/** A device whose user can switch between identities. */
async function device(
  first: AccountSigner,
): Promise<{ profile: Profile<Folders>; speak: (who: AccountSigner) => void }> {
  let front = first
  const profile = await profileOf(network, first, load, {
    identityAddress: () => ({ pub: front.pub, address: front.address }),
    varnokKept: async (what: 'salt' | 'seal' | 'open', value = '') => {
      if (what === 'salt') return (await front.varnokSelfId()).padEnd(64, '0')
      return what === 'open' ? front.varnokSelfOpen(value) : (await front.varnokSelf(value)).box
    },
  })
  return {
    profile,
    speak: (who) => {
      front = who
    },
  }
}

/** Makes a change, and lets the minute pass after which changes are sealed. */
function changeAndWait(profile: Profile<Folders>, change: (folders: Folders) => void, between = () => {}): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  profile.as(change)
  between()
  vi.advanceTimersByTime(60_000)
  vi.useRealTimers()
}

const names = (profile: Profile<Folders>) =>
  profile.as(({ libraryTree }) => libraryTree().folders.map(({ name }) => name))
const saved = (profile: Profile<Folders>) =>
  vi.waitFor(() => expect(profile.as(({ librarySync }) => librarySync().state)).toBe('saved'), 20_000)

test('folders that are made on one device show on the other, in both directions', async () => {
  const ann = person('ann')
  const phone = (await device(ann)).profile
  const desk = (await device(ann)).profile
  await phone.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  changeAndWait(phone, ({ makeFolder, putInFolder }) => putInFolder([PIECE], makeFolder('Sea')))
  await saved(phone)
  localStorage.clear()
  await desk.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  expect(names(desk)).toEqual(['Sea'])
  expect(desk.as(({ libraryTree }) => Object.keys(libraryTree().put))).toEqual([PIECE])
  changeAndWait(desk, ({ makeFolder }) => void makeFolder('House papers'))
  await saved(desk)
  await phone.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  expect(names(phone)).toEqual(['Sea', 'House papers'])
})

test('the changes of two open devices are both kept, and if they contradict each other, the one that is saved last counts', async () => {
  const gil = person('gil')
  const phone = (await device(gil)).profile
  const desk = (await device(gil)).profile
  const look = (one: Profile<Folders>) => one.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  await look(phone)
  changeAndWait(phone, ({ makeFolder }) => ['Sea', 'Old'].forEach((name) => void makeFolder(name)))
  await saved(phone)
  await look(desk)
  changeAndWait(desk, ({ makeFolder, putInFolder, namePiece, libraryTree, removeFolder }) => {
    putInFolder([PIECE], makeFolder('House papers'))
    namePiece(OTHER, 'Wave')
    removeFolder(libraryTree().folders.find(({ name }) => name === 'Old')?.id ?? '')
  })
  await saved(desk)
  // The phone's Library was open all the time, and has not read what the other device changed.
  changeAndWait(phone, ({ namePiece }) => namePiece(OTHER, 'Tide'))
  await saved(phone)
  await look(desk)
  for (const one of [phone, desk]) {
    expect(names(one)).toEqual(['Sea', 'House papers'])
    const { put, names: own } = one.as(({ libraryTree }) => libraryTree())
    expect([Object.keys(put), own]).toEqual([[PIECE], { [OTHER]: 'Tide' }])
  }
})

test('the changes of two open devices are both kept, even if one clock is a day ahead', async () => {
  const hal = person('hal')
  const phone = (await device(hal)).profile
  const desk = (await device(hal)).profile
  const look = (one: Profile<Folders>) => one.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  for (const one of [phone, desk]) await look(one)
  changeAndWait(phone, ({ makeFolder }) => {
    vi.setSystemTime(Date.now() + 86_400_000)
    makeFolder('Sea')
  })
  await saved(phone)
  changeAndWait(desk, ({ makeFolder }) => void makeFolder('House papers'))
  await saved(desk)
  for (const one of [phone, desk, phone]) await look(one)
  for (const one of [phone, desk]) expect(names(one)).toEqual(['Sea', 'House papers'])
})

test('the first folders of two devices are all kept', async () => {
  const ida = person('ida')
  const phone = (await device(ida)).profile
  const desk = (await device(ida)).profile
  for (const one of [phone, desk]) await one.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  changeAndWait(phone, ({ makeFolder }) => void makeFolder('Sea'))
  await saved(phone)
  changeAndWait(desk, ({ makeFolder }) => void makeFolder('House papers'))
  await saved(desk)
  await phone.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  expect(names(phone)).toEqual(['Sea', 'House papers'])
})

test('a new folder is kept even if a device whose clock is ahead made one before it', async () => {
  const eve = person('eve')
  const phone = (await device(eve)).profile
  const desk = (await device(eve)).profile
  await phone.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  changeAndWait(phone, ({ makeFolder }) => {
    vi.setSystemTime(Date.now() + 86_400_000)
    makeFolder('Sea')
  })
  await saved(phone)
  localStorage.clear()
  await desk.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  changeAndWait(desk, ({ makeFolder }) => void makeFolder('House papers'))
  await saved(desk)
  await desk.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  expect(names(desk)).toEqual(['Sea', 'House papers'])
})

test('a folder that is made on a new device before it could read the others is added to them', async () => {
  const fay = person('fay')
  const phone = (await device(fay)).profile
  const desk = (await device(fay)).profile
  await phone.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  changeAndWait(phone, ({ makeFolder }) => void makeFolder('Sea'))
  await saved(phone)
  localStorage.clear()
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  await desk.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  desk.as(({ makeFolder }) => void makeFolder('House papers'))
  expect(names(desk)).toEqual(['House papers'])
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  await desk.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  expect(names(desk)).toEqual(['Sea', 'House papers'])
})

test('each identity keeps all of its own folders, even if the user switches before they are sealed', async () => {
  const bob = person('bob')
  const cyd = person('cyd')
  const { profile, speak } = await device(bob)
  const open = () => profile.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  speak(cyd)
  await open()
  changeAndWait(profile, ({ makeFolder }) => void makeFolder("Cyd's"))
  await saved(profile)
  speak(bob)
  await open()
  // The wallet switches to Cyd before Bob's folders are sealed, while the Library is closed and does not notice.
  changeAndWait(
    profile,
    ({ makeFolder }) => void makeFolder("Bob's"),
    () => speak(cyd),
  )
  await vi.waitFor(() => expect(profile.as(({ librarySync }) => librarySync().state)).toBe('idle'), 20_000)
  await open()
  expect(names(profile)).toEqual(["Cyd's"])
  speak(bob)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  await open()
  vi.useRealTimers()
  expect(names(profile)).toEqual(["Bob's"])
  // The folders that could not be sealed before the switch are waiting to be sealed now.
  expect(profile.as(({ librarySync }) => librarySync().state)).toBe('waiting')

  localStorage.clear()
  const fresh = await device(cyd)
  await fresh.profile.as(({ switchLibraryIdentity }) => switchLibraryIdentity())
  expect(names(fresh.profile)).toEqual(["Cyd's"])
})

test('when a folder is removed, its contents move to the folder around it', async () => {
  const { profile } = await device(person('dan'))
  // With fake timers, nothing gets sealed after the end of this test.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  profile.as((folders) => {
    const top = folders.makeFolder('Top')
    const inner = folders.makeFolder('Inner', top)
    const deep = folders.makeFolder('Deep', inner)
    folders.putInFolder([PIECE, OTHER], inner)
    folders.putInFolder([OTHER], 'gone000000')
    const before = folders.libraryTree()
    folders.moveFolder(top, deep)
    expect(folders.libraryTree()).toBe(before)
    folders.removeFolder(inner)
    expect(folders.libraryTree().put).toEqual({ [PIECE]: top, [OTHER]: top })
    expect(folders.folderPath(deep).map(({ name }) => name)).toEqual(['Top', 'Deep'])
    folders.removeFolder(top)
    expect([folders.libraryTree().put, folders.folderPath(deep).length]).toEqual([{}, 1])
    folders.namePiece(PIECE, ` ${'x'.repeat(130)}`)
    expect(folders.libraryTree().names[PIECE]).toHaveLength(120)
    folders.namePiece(PIECE, '  ')
    expect(folders.libraryTree().names).toEqual({})
    expect([folders.freeFolderName(null, 'DEEP'), folders.freeFolderName(deep, 'deep')]).toEqual(['DEEP 2', 'deep'])
    for (let made = 1; made < 400; made++) folders.makeFolder('Many')
    expect(() => folders.makeFolder('One more')).toThrow('You have 400 folders')
  })
  vi.useRealTimers()
})

test('a damaged tree of folders is repaired, not refused', () => {
  const folder = (id: string, parent?: string) => ({ id, name: id, parent })
  const tree = normalizeLibraryTree({
    at: -5,
    folders: [
      ...[folder('aaaaaa', 'bbbbbb'), folder('bbbbbb', 'aaaaaa'), folder('cccccc', 'nobody'), folder('cccccc')],
      ...[{ id: 'dddddd', name: '  ' }, folder('UPPER0'), null],
    ],
    put: { [PIECE]: 'aaaaaa', [OTHER]: 'dddddd', [PIECE.toUpperCase()]: 'aaaaaa', [PIECE.replace('_', '.')]: 'aaaaaa' },
    names: { [PIECE]: 7, [`${PIECE}234567`]: 'x', [OTHER]: ' ' },
  })
  expect(tree).toEqual({
    v: 1,
    at: 0,
    put: { [PIECE]: 'aaaaaa' },
    names: { [PIECE]: '7' },
    folders: [
      { id: 'aaaaaa', name: 'aaaaaa', parent: null },
      { id: 'bbbbbb', name: 'bbbbbb', parent: 'aaaaaa' },
      { id: 'cccccc', name: 'cccccc', parent: null },
    ],
  })
  expect(normalizeLibraryTree('nonsense')).toMatchObject({ folders: [], put: {} })
})
