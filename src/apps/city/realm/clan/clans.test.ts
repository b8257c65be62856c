/*
 * Runs the clan functions against a test reader, with several people taking turns. `be` changes
 * whose wallet signs the calls that follow, and `reader.trouble` spoils an answer so that
 * resending can be tested. Steps within a test build on each other and can't be reordered. The
 * tests share one reader, so the first must end with its clan disbanded for the second to find
 * only its own.
 */
import { afterAll, expect, test } from 'vitest'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../../test/person.ts'
import { openReader } from '../../saves/reader.testing.ts'
import { cleanClanTag } from './clan.ts'
import { checkClanTag, fetchClan, fetchClanOf, fetchClans, postClanRecord, readClanTalk, sayToClan } from './clans.ts'

const reader = openReader()
afterAll(() => reader.close())

const ann = person('ann')
const ben = person('ben')
const cay = person('cay')
const be = (who: typeof ann) => fakeFacade({ wallet: walletOf(reader.world, who) })

const owls = { name: 'Owls of the Mill', tag: 'OWL', color: '#ffd166', open: false }

test('a clan is founded, joined, led, talked in and handed over', async () => {
  be(ann)
  // The first answer is lost, so the same record is sent again.
  void reader.trouble('sponsor', 'lost')
  const clan = await postClanRecord({ op: 'found', ...owls })
  // The array must match in length too, so a record written twice as two clans would fail here.
  expect(await fetchClans()).toMatchObject([{ id: clan, members: 1, open: false }])
  expect(await checkClanTag('OWL')).toMatchObject({ free: false, why: 'Owls of the Mill has it.' })

  be(ben)
  await expect(postClanRecord({ op: 'found', ...owls })).rejects.toThrow('Another clan has that tag.')
  await postClanRecord({ op: 'join', clan })
  // The clan is closed, so joining only leaves a request, and the asker can't read the talk yet.
  expect(await fetchClanOf(ben.address)).toMatchObject({ clan: null, asked: [{ id: clan }] })
  await expect(readClanTalk(clan, 0)).rejects.toThrow('Only its people talk there.')
  await expect(postClanRecord({ op: 'accept', clan, who: ben.address })).rejects.toThrow('Only its leader')

  be(ann)
  await postClanRecord({ op: 'accept', clan, who: ben.address })
  await expect(postClanRecord({ op: 'leave', clan })).rejects.toThrow('Hand the clan over first')
  void reader.trouble('talk', 'lost')
  // The lost answer must not produce a second line: exactly one comes back, with id 1.
  expect(await sayToClan(clan, 'Anybody awake?', 0)).toMatchObject([{ id: 1, addr: ann.address }])
  await postClanRecord({ op: 'role', clan, who: ben.address, role: 'leader' })

  be(ben)
  expect(await readClanTalk(clan, 0)).toHaveLength(1)
  expect(await readClanTalk(clan, 1)).toEqual([])
  await postClanRecord({ op: 'edit', clan, ...owls, open: true, motto: 'Who?' })
  be(cay)
  await postClanRecord({ op: 'join', clan })
  const { people, motto } = await fetchClan(clan)
  // Handing over made ann an officer and ben the leader; cay entered without being accepted,
  // because the edit opened the clan.
  expect([motto, people.map(({ role }) => role)]).toEqual(['Who?', ['officer', 'leader', 'member']])
  be(ann)
  await postClanRecord({ op: 'kick', clan, who: cay.address })
  await expect(postClanRecord({ op: 'kick', clan, who: ben.address })).rejects.toThrow('Only its leader')
  be(ben)
  await postClanRecord({ op: 'disband', clan })
  expect([await fetchClans(), (await fetchClanOf(ann.address)).clan]).toEqual([[], null])
})

test('a clan is founded only once, though the first answer made no sense', async () => {
  be(person('dan'))
  const found = () => postClanRecord({ op: 'found', ...owls, tag: 'EMU' })
  void reader.trouble('sponsor', 'senseless')
  // The caller learns that the result is uncertain; repeating the call then yields the one clan.
  await expect(found()).rejects.toMatchObject({ code: 'outcome-unknown' })
  const clan = await found()
  expect((await fetchClans()).map(({ id }) => id)).toEqual([clan])
})

test('a clan tag has only capitals and digits, at most five', () => {
  // Other characters go before the cut to five. Cutting 'ab-1 c' first would lose the C.
  expect([cleanClanTag('ab-1 c'), cleanClanTag('nightowls')]).toEqual(['AB1C', 'NIGHT'])
})
