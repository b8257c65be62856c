import 'fake-indexeddb/auto'
import { expect, onTestFinished, test, vi } from 'vitest'
import '../../../test/page-in-node.ts'
import { announce } from '#common/events.ts'
import { answerOf, inDatabase } from '#common/storage/indexed-db.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sealOf } from '../../../test/samples.ts'
import { draftFor, dropDrafts, forgetDrafts, keepDrafts, sendDraft, writingAt } from './draft.ts'

test('a form is emptied once it was sent, unless the user has changed it since, and the lock empties all forms', () => {
  const open = () => writingAt('a letter', { to: '', text: '' })
  open().change({ to: 'Ann', text: 'Dear' })
  const sent = open().now()
  open().change({ text: 'Dear Ann' })
  open().done(sent)
  expect(open().now()).toEqual({ to: 'Ann', text: 'Dear Ann' })
  open().done(open().now(), { to: 'Ann' })
  expect(open().now()).toEqual({ to: 'Ann', text: '' })
  forgetDrafts()
  expect(open().now()).toEqual({ to: '', text: '' })
})

test('what was being written is back after the next unlock, but only for the identity that wrote it', async () => {
  let me = '1Ann'
  const varnokKept = vi.fn(sealOf(() => me))
  fakeFacade({ wallet: { varnokKept } })
  const sale = () => writingAt('sale', { text: '', picture: null as File | null, card: { year: '' } })
  const chat = () => draftFor('1Ann', 'a room')
  const onDisk = () => inDatabase(['quenrix.drafts', 'sealed'], 'readonly', (store) => answerOf(store.count()))

  keepDrafts()
  sale().change({ text: 'A mug', picture: new File(['…'], 'mug.png'), card: { year: '1998' } })
  chat().change({ text: 'Hello' })
  // The app is closed before the network answers.
  void sendDraft(chat(), () => new Promise(() => {}))
  announce('quenrix:locking')
  await expect.poll(onDisk).toBe(1)

  forgetDrafts()
  keepDrafts()
  // Some screens change their form as soon as they are shown, which may be before the drafts are read.
  sale().change({ text: '' })
  await expect.poll(() => sale().now()).toEqual({ text: 'A mug', picture: null, card: { year: '1998' } })
  expect(chat().now()).toMatchObject({ text: 'Hello', sending: null })

  forgetDrafts()
  me = '1Bob'
  keepDrafts()
  await expect.poll(() => varnokKept.mock.settledResults.at(-1)?.type).toBe('rejected')
  expect(sale().now().text).toBe('')
  forgetDrafts()
})

test('what was being written is still there after an update of the app', async () => {
  const varnokKept = sealOf(() => '1Ann')
  fakeFacade({ wallet: { varnokKept } })
  onTestFinished(forgetDrafts)
  const stored = {
    begun: { 'a letter': '{"text":"Dear Bob"}' },
    // This is from a version whose forms had other fields.
    drafts: { 'a letter': '{"to":"everybody, with my name"}' },
  }
  const sealed = await varnokKept('seal', JSON.stringify(stored))
  await inDatabase(['quenrix.drafts', 'sealed'], 'readwrite', (store) => answerOf(store.put(sealed, 'drafts')))
  keepDrafts()
  await expect.poll(() => writingAt('a letter', { text: '', to: '' }).now()).toEqual({ text: 'Dear Bob', to: '' })
})

test('a form that was sent is removed from the disk at once, and so is one that crashes its screen', async () => {
  const varnokKept = vi.fn(sealOf(() => '1Ann'))
  fakeFacade({ wallet: { varnokKept } })
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  onTestFinished(forgetDrafts)
  const lastStored = () => varnokKept.mock.lastCall?.[1]
  const form = () => writingAt('a letter', { text: '' })
  keepDrafts()
  const write = async () => {
    form().change({ text: 'Dear Bob' })
    announce('quenrix:locking')
    await expect.poll(lastStored).toContain('Dear Bob')
  }

  await write()
  form().done(form().now())
  // The clock stands still meanwhile.
  for (let turn = 0; turn < 1_000 && lastStored()?.includes('Dear Bob'); turn++) await new Promise(setImmediate)
  expect(lastStored()).not.toContain('Dear Bob')

  await write()
  await dropDrafts()
  expect(lastStored()).not.toContain('Dear Bob')
})

test('what was sent only after the lock does not come back with the rest, or it would be sent twice', async () => {
  const varnokKept = vi.fn(sealOf(() => '1Ann'))
  fakeFacade({ wallet: { varnokKept } })
  onTestFinished(forgetDrafts)
  const form = (place: string) => writingAt(place, { text: '' })
  keepDrafts()
  form('a poll').change({ text: 'Tea or coffee?' })
  const ad = form('an ad')
  ad.change({ text: 'A mug' })
  const openLetter = () => writingAt('a letter', { text: '', picture: null as File | null })
  const letter = openLetter()
  letter.change({ text: 'Dear Bob', picture: new File(['…'], 'mug.png') })
  announce('quenrix:locking')
  await expect.poll(() => varnokKept.mock.lastCall?.[1]).toContain('A mug')
  forgetDrafts()
  ad.done(ad.now())
  keepDrafts()
  await expect.poll(() => form('a poll').now().text).toBe('Tea or coffee?')
  expect(form('an ad').now().text).toBe('')
  // The user has opened this one again before it was through.
  expect(openLetter().now().text).toBe('Dear Bob')
  letter.done(letter.now())
  expect(openLetter().now().text).toBe('')
})
