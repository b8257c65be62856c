// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { type FakeFacade, fakeFacade } from '../../../test/fake-facade.ts'
import { person, walletOf } from '../../../test/person.ts'
import { derevChoices, derevRef } from './derevs.ts'
import { readProfile } from './profile-data.ts'
import { profileRecord, savedFaceText } from './profile-record.ts'
import ProfileScreen from './profile-screen.tsx'

const ann = person('ann')

/**
 * One network serves the whole file and keeps what the tests save, so their order matters: later
 * tests expect the name "Ann" that the first one stores.
 */
let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
afterEach(cleanup)

/**
 * Returns the facade so that a test can change the wallet while the screen is open.
 */
const open = () => {
  const facade = fakeFacade({ wallet: { ...walletOf(network, ann), identityAddress: ann } })
  render(<ProfileScreen />)
  return facade
}
/**
 * Waits for the button to appear, since the screen first has to read the profile.
 */
const press = async (name: string | RegExp) => fireEvent.click(await screen.findByRole('button', { name }))

test('a user can mint a number and save a picture, and both are in their profile', async () => {
  open()
  fireEvent.change(await screen.findByLabelText('Name'), { target: { value: 'Ann' } })
  await press('Mint my number (free)')
  await screen.findByText(/^Minted #100 to this wallet/)
  // A GIF is read as it is and not shrunk, so these few bytes will do without being a real image.
  const gif = new File(['GIF89a'], 'me.gif', { type: 'image/gif' })
  fireEvent.change(screen.getByLabelText('Upload a picture'), { target: { files: [gif] } })
  // Press the button while the file is still being read.
  fireEvent.click(screen.getByRole('button', { name: 'Save profile' }))
  await screen.findByText(/^Saved · [0-9a-f]{10}… Readers/)
  const { saved, numbers } = await readProfile(ann.address)
  expect(saved).toMatchObject({
    name: 'Ann',
    number: 100,
    flag: 'geo',
    pfp: expect.stringMatching(/^b:\/\/[0-9a-f]{64}$/),
  })
  expect(numbers).toEqual([100])
})

// If one of these can't be read, saving the profile would delete it.
test.each([
  [503, '/api/profile-addr/'],
  [503, '/api/owned/'],
  [503, '/api/nft-face/'],
  // A server in front of the reader answers every request with a 404.
  [404, '/api/'],
])('a profile cannot be saved over while the network answers %i to %s', async (status, only) => {
  const broken = { refuse: { status }, only }
  network.fault('reader', broken)
  // The fallback gets the same fault, so that it can't supply the profile in the reader's place.
  network.fault('fallback-reader', broken)
  open()
  await screen.findByRole('button', { name: 'Try again' })
  // The editor must not appear at all, since saving from empty fields would replace the real
  // profile.
  expect(screen.queryByRole('button', { name: 'Save profile' })).toBeNull()
  network.fault('reader', {})
  await press('Try again')
  // The name from the first test is still there, so the failed reading has cost nothing.
  expect(await screen.findByDisplayValue('Ann')).toBeTruthy()
})

const bob = person('bob')
/**
 * The wallet is swapped before the event is announced, so whoever reacts to the event already
 * finds Bob. `act` lets React finish its updates.
 */
const becomeBob = (facade: FakeFacade) => {
  facade.set({ wallet: { ...walletOf(network, bob), identityAddress: bob } })
  act(() => announce('quenrix:signer'))
}

test("one identity's profile is never saved over another's", async () => {
  const facade = open()
  expect(await screen.findByDisplayValue('Ann')).toBeTruthy()
  becomeBob(facade)
  expect(await screen.findByPlaceholderText('what people call you')).toHaveProperty('value', '')
  // Removes the first screen by hand, or the queries below would find two of them.
  cleanup()

  // Now the identity changes while Ann's picture is being written.
  const again = open()
  await screen.findByDisplayValue('Ann')
  const gif = new File(['GIF89a2'], 'me.gif', { type: 'image/gif' })
  fireEvent.change(screen.getByLabelText('Upload a picture'), { target: { files: [gif] } })
  let isSwitched = false
  again.set({
    wallet: {
      // Signs the picture order as Ann and makes Bob the wallet in front before returning. The
      // switch thus falls in the middle of the save, after the signature for the picture and
      // before the one for the profile.
      signRecord: async (record) => {
        const signed = await ann.signRecord(record)
        if (record.p === 'morvik-sponsor') {
          again.set({ wallet: { ...walletOf(network, bob), identityAddress: bob } })
          isSwitched = true
        }
        return signed
      },
    },
  })
  fireEvent.click(screen.getByRole('button', { name: 'Save profile' }))
  // Makes sure that the switch really took place before looking for its message.
  await waitFor(() => expect(isSwitched).toBe(true))
  await screen.findByText(/^You are on another wallet now/)
  // Bob's name is still empty, so nothing of Ann's was saved under his address.
  expect((await readProfile(bob.address)).saved.name).toBe('')
})

/**
 * 64 hex digits in mixed case, to show that references are lowercased.
 */
const ID = 'Ab'.repeat(32)
test.each([
  [`b://${ID}@07`, `ord://${ID.toLowerCase()}_7`],
  [`b://${ID}`, `b://${ID.toLowerCase()}`],
  ['b://cat', null],
  ['https://a.example/x.png', null],
])('the picture %s is worn as %s', (text, worn) => expect(derevRef(text)).toBe(worn))

test('each numbered collectible is offered once', () => {
  const sigil = { outpoint: 'a_0', version: 2, number: 7, imageRef: `b://${ID}@1`, imageUrls: [], imageUrl: null }
  // The first is kept. The second has the same collection and number and is dropped, and the third
  // has no valid collection. The fourth is version 1, so its `collectionId` counts, and without a
  // name it takes its title from the series.
  const sigils = [
    { ...sigil, marketCollection: ID, name: 'Seven' },
    { ...sigil, marketCollection: ID, outpoint: 'b_0' },
    { ...sigil, marketCollection: 'x' },
    { ...sigil, version: 1, collectionId: ID, number: 8, seriesName: 'Kin' },
  ] as unknown as SigilAsset[]
  expect(derevChoices(sigils).map(({ nft, title }) => [nft.slice(-2), title])).toEqual([
    ['/7', 'Seven'],
    ['/8', 'Kin #8'],
  ])
})

test('a saved profile only has what was filled in, and no collectible if the picture was removed', () => {
  // The name is a space and 50 letters. Trimming comes before cutting, so 40 letters remain; the
  // other way round there would be 39.
  const profile = { name: ` ${'a'.repeat(50)}`, bio: '', pfp: null, banner: null, number: null, flag: 'geo' }
  // The time differs on each run and is left out. The `nft` is passed on purpose: without a `pfp`
  // it must not reach the record.
  const { t: _, ...record } = profileRecord({ profile, numbers: [], holder: null, nft: `${ID}/7` })
  expect(record).toEqual({ p: 'morvik-profile', name: 'a'.repeat(40), bio: '', flag: 'geo' })
  expect(savedFaceText({ nft: 'x', ok: true, rarity: 'rare', rank: 1204 }).text).toContain('counts: Rare, rank 1,204.')
  expect(savedFaceText({ nft: 'x', ok: false, why: 'that account is not linked' }).text).toMatch(
    /Link the Twetch account/,
  )
})
