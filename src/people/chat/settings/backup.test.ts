/*
 * Tests how chat settings are backed up at the reader as encrypted texts and put back after the
 * reader has lost them, and how a direct conversation is moved into sealed copies. Each test signs
 * in through `be`, changes something with the real functions, and compares what the reader of the
 * test network holds. That network is shared by all tests, so they use different names, while
 * local storage, timers and faults are reset around each test.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { announce } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { blockPerson, sendToRoom } from '../rooms.ts'
import { selfBoxRead } from '../self-box.ts'
import { restoreVarnokSelf, writeVarnokSelf } from './backup.ts'
import { moveRoomOnce } from './moving.ts'
import { joinServer, postSetting, writePrefs } from './write.ts'

let network: Network
beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
beforeEach(() => localStorage.clear())
afterEach(() => {
  vi.useRealTimers()
  fault(null)
})

/**
 * Drops matching requests at both readers, so that neither can stand in for the other. Null lifts
 * the fault again.
 */
const fault = (only: string | null) => {
  for (const name of ['reader', 'fallback-reader']) network.fault(name, only === null ? null : { only, drop: true })
}

function be(name: string) {
  const who = person(name)
  fakeFacade({ wallet: walletOf(network, who) })
  announce('quenrix:signer')
  return who
}
const settingsAt = ({ address }: { address: string }) => network.reader.chat.settings.get(address)

/** Returns a person whose settings have a backup, but are lost at the reader. */
async function forgotten(name: string) {
  const who = be(name)
  await joinServer({ slug: 'hello' })
  await writePrefs({ room: 'b:hello', mutedUntil: 0 })
  await writePrefs({ slug: 'hello', notify: 'mentions' })
  // The first call stores a backup, and the second reports that it stored none.
  expect([await writeVarnokSelf(), await writeVarnokSelf()]).toEqual([true, false])
  // Only the settings are deleted. The encrypted backup stays at the reader under its own id.
  network.reader.chat.settings.delete(who.address)
  return who
}

test('chat settings that the reader has lost come back from the backup, for each identity', async () => {
  for (const name of ['ann', 'bob']) {
    const who = await forgotten(name)
    // The plain call puts nothing back here, although the settings are gone. It takes the call
    // with `true`.
    expect(await restoreVarnokSelf()).toBe(false)
    expect(await restoreVarnokSelf(true)).toBe(true)
    expect(settingsAt(who)).toMatchObject({
      joined: ['HELLO'],
      rooms: new Map([['b:HELLO', { mutedUntil: 0 }]]),
      servers: new Map([['HELLO', { notify: 'mentions' }]]),
    })
  }
})

test('while the settings could not be restored, no new backup replaces the old one', async () => {
  const who = await forgotten('cyd')
  // The app starts again.
  vi.resetModules()
  // After the reset, an import gives new modules with empty state, while the imports at the top
  // still point to the old ones. So the hosts have to be set again on the new copy.
  const { setHosts: setAgain } = await import('#common/hosts.ts')
  setAgain(network.hosts)
  const next = await import('./backup.ts')
  fault('/messages')
  await expect(next.restoreVarnokSelf()).rejects.toThrow()
  // The reader now holds no settings for Cyd. A backup made at this point would store that loss as
  // the newest state.
  await expect(next.writeVarnokSelf()).rejects.toThrow()
  fault(null)
  const { postSetting: change } = await import('./write.ts')
  await change('/varnok/joined', { slug: 'NEW', join: true })
  // `HELLO` was deleted at the reader, so it can only have come from the backup, which was put
  // back before the change was sent.
  expect(settingsAt(who)?.joined).toEqual(['HELLO', 'NEW'])
})

test('a backup keeps the blocked people, even if the network does not name them at that moment', async () => {
  const who = be('fay')
  const { address: pest } = person('pest')
  await blockPerson(pest)
  await postSetting('/varnok/joined', { slug: 'HELLO', join: true })
  expect(await writeVarnokSelf()).toBe(true)
  await postSetting('/varnok/joined', { slug: 'NEW', join: true })
  fault('/chat/blocks')
  // The reader accepts only about one text a minute, so the clock is moved on for the second
  // backup.
  const minuteLater = Date.now() + 60_000
  vi.spyOn(Date, 'now').mockReturnValue(minuteLater)
  // This may fail or store a backup. Either way, the restore below must bring the blocked person
  // back.
  await writeVarnokSelf().catch(() => {})
  vi.restoreAllMocks()
  fault(null)
  network.reader.chat.settings.delete(who.address)
  expect(await restoreVarnokSelf(true)).toBe(true)
  expect(settingsAt(who)?.blocked).toEqual(new Set([pest]))
})

test('if the user switches identities while joining a server, neither of them joins it', async () => {
  const first = be('gus')
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { only: '/varnok/prefs', delay: 300 })
  const asked = vi.spyOn(globalThis, 'fetch')
  const joining = joinServer({ slug: 'hello' }).catch(() => {})
  // The switch must come while the request is running: the delay of 300 ms holds `joinServer`
  // between its start as Gus and its change to the list.
  await vi.waitFor(() => expect(asked.mock.calls.some(([url]) => String(url).includes('/varnok/prefs'))).toBe(true))
  const second = be('hal')
  await joining
  vi.restoreAllMocks()
  expect([settingsAt(first)?.joined ?? [], settingsAt(second)?.joined ?? []]).toEqual([[], []])
})

test('an empty list of messages means that there is no backup, but an empty record counts as a failure', async () => {
  be('ida')
  const read = (page: object) => {
    // Answers only the request for the sealed texts with the given page. Others, such as those for
    // the session, still go to the test network.
    const putBack = answerRequests(async (url, init) =>
      url.includes('sealed') ? Response.json(page) : fetch(url, init),
    )
    return selfBoxRead('ab'.repeat(20)).finally(putBack)
  }
  expect(await read({ messages: [], pins: [] })).toEqual([])
  await expect(read({})).rejects.toMatchObject({ code: 'busy' })
})

test('one backup is made, 90 seconds after the last change', async () => {
  const who = be('dan')
  await postSetting('/varnok/joined', { slug: 'HELLO', join: true })
  // Only these two functions are faked, so the clock and the requests to the test network go on as
  // usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const id = await who.varnokSelfId()
  const boxes = () => network.reader.chat.boxes.get(id)?.length ?? 0
  await postSetting('/varnok/joined', { slug: 'A', join: true })
  vi.advanceTimersByTime(60_000)
  await postSetting('/varnok/joined', { slug: 'B', join: true })
  // This is 149 seconds after `A` but only 89 after `B`. There is still no backup, so the second
  // change has restarted the wait.
  vi.advanceTimersByTime(89_000)
  // Shows that a timer is still pending, so the missing backup is not just one that was never
  // planned.
  expect(vi.getTimerCount()).toBeGreaterThan(0)
  expect(boxes()).toBe(0)
  vi.advanceTimersByTime(1_000)
  vi.useRealTimers()
  await vi.waitFor(() => expect(boxes()).toBe(1))
})

test('the user’s own older messages are moved into sealed copies, once', async () => {
  const eve = be('eve')
  const ann = person('ann')
  const room = `dm:${[eve.address, ann.address].sort().join(':')}`
  for (let at = 0; at < 65; at++) await sendToRoom(room, `line ${at}`)
  fault('/varnok/moved')
  await expect(moveRoomOnce(room, { sealFor: ann.pub })).rejects.toThrow()
  fault(null)
  // All 65 messages are still counted, so the failed attempt above has not marked any of them as
  // moved.
  expect(await moveRoomOnce(room, { sealFor: ann.pub })).toEqual({ moved: 65, left: 0 })
  expect(await moveRoomOnce(room, { sealFor: ann.pub })).toEqual({ moved: 0, left: 0, done: true })
  // Ann works out the id from her own key and Eve's public key, and opens the copy in the same
  // way. This shows that the other person can find and read what Eve moved.
  const boxes = network.reader.chat.boxes.get(await ann.varnokRoomId(eve.pub, room)) ?? []
  expect(await ann.varnokOpen(boxes[0]?.box ?? '', eve.pub, room)).toContain('line 0')
})
