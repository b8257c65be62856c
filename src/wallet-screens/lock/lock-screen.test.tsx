// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure, NOT_LOADED } from '#common/errors.ts'
import type { VaultStatus } from '#common/types/facade.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { newWalletState } from '../../../test/samples.ts'
import { LockScreen } from './lock-screen.tsx'

// The lock screen notes a restored file in `sessionStorage`, so without clearing it the notice
// would show up in the next test. Restoring the mocks brings back the real `fetch` and
// `localStorage`.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  sessionStorage.clear()
})

const EMPTY: VaultStatus = { exists: false, unlocked: false, hint: null, hasBackup: false, mended: null }
/**
 * The label in the hint is what the screen names the wallet by, as in "Savings is locked."
 */
const LOCKED: VaultStatus = { ...EMPTY, exists: true, hint: { sourceCount: 1, labels: ['Savings'] } }

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
const type = (label: string, text: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { value: text } })
/**
 * Takes the first file input on the page. Tests of the create form, which can show two of them,
 * find theirs by label instead.
 */
const chooseFile = (content: string) =>
  fireEvent.change(document.querySelector('input[type=file]') as HTMLInputElement, {
    target: { files: [new File([content], 'wallet.json')] },
  })

/**
 * Installs the fake facade before rendering, because the screen reads the wallet's status as soon
 * as it mounts. `keptFiles` is empty unless a test gives its own.
 */
function show(vault: FacadeAnswers['vault']) {
  const facade = fakeFacade({ vault: { keptFiles: [], ...vault } })
  const onUnlocked = vi.fn()
  render(<LockScreen onUnlocked={onUnlocked} />)
  return { facade, onUnlocked }
}

// The first pair is both too short and unequal, and the mismatch is what gets reported. The last
// two have exactly 8 characters, so they pass the length rule and fail only for being easy to
// guess.
test.each([
  ['short', 'other', 'The two passwords do not match.'],
  ['7 chars', '7 chars', /^Use at least 8 characters\./],
  ['Password', 'Password', /^That password is one of the first/],
  ['........', '........', /^That password is one of the first/],
])('no wallet is made with the passwords %j and %j', async (password, repeated, message) => {
  const { facade } = show({ status: EMPTY })
  await screen.findByLabelText('Password again')
  type('Password', password)
  type('Password again', repeated)
  fireEvent.click(button('Create wallet'))
  expect(await screen.findByText(message)).toBeTruthy()
  // The message alone would not prove that the form stopped, so this checks that the vault was
  // never called.
  expect(facade.argsOf('vault.create')).toEqual([])
})

test('phones do not correct a password while it is shown', async () => {
  show({ status: LOCKED })
  fireEvent.click(await screen.findByRole('button', { name: 'Show password' }))
  const field = screen.getByLabelText('Password')
  // A field of type "text" loses the special treatment that browsers give to password fields, so
  // capitals and corrections have to be turned off by attributes.
  const said = ['type', 'autocapitalize', 'autocorrect', 'autocomplete'].map((name) => field.getAttribute(name))
  expect(said).toEqual(['text', 'none', 'off', 'current-password'])
})

test('a wallet can be made from a phrase, and its words are not shown again', async () => {
  // The vault answers with the same phrase that the user types below. `wordsToShow` compares the
  // two to decide whether the phrase still has to be written down.
  const made = { ...newWalletState(), newRecoveryPhrase: 'legal winner' }
  const { facade, onUnlocked } = show({ status: EMPTY, create: made })
  await screen.findByLabelText('Password again')
  type('Password', 'correct horse')
  type('Password again', 'correct horse')
  fireEvent.click(screen.getByLabelText('I already have one'))
  const box = screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Recovery phrase' })
  // Numbers alone would make a new wallet, so the box must not look filled in.
  fireEvent.change(box, { target: { value: '0001 1923 0044' } })
  expect(box.value).toBe('')
  // Holds what pasted phrases bring along: numbering, a zero-width space, curly quotes and a
  // dotless i. The vault must still receive plain "legal winner".
  fireEvent.change(box, { target: { value: ' 1. legal\u200b 2. “wınner”\n' } })
  // If the box changed a letter, the cursor would jump to the end.
  expect(box.value).toContain('wınner')
  fireEvent.click(button('Restore wallet'))
  // The second argument is undefined although the vault returned a phrase, because the user typed
  // those words and so has them already.
  await waitFor(() => expect(onUnlocked).toHaveBeenCalledWith(made, undefined))
  expect(facade.argsOf('vault.create')).toEqual([['correct horse', 'legal winner']])
})

test('somebody who starts with a wallet that they already have is warned of gifted ones', async () => {
  show({ status: EMPTY })
  await screen.findByLabelText('Password again')
  const warning = /^If somebody else gave you this wallet, they can take everything/
  expect(screen.queryByText(warning)).toBeNull()
  fireEvent.click(screen.getByLabelText('I already have one'))
  expect(screen.getByText(warning)).toBeTruthy()
})

test('a wallet can be made from a backup file, but only once a valid one was chosen', async () => {
  const { facade, onUnlocked } = show({ status: EMPTY, create: newWalletState() })
  await screen.findByLabelText('Password again')
  type('Password', 'correct horse')
  type('Password again', 'correct horse')
  fireEvent.click(screen.getByLabelText('I already have one'))
  fireEvent.click(button('Quenrix backup file'))
  // Found by label, since the form now has two file inputs and the outer helper would take
  // whichever comes first.
  const chooseFile = (file: File) =>
    fireEvent.change(screen.getByLabelText('Your Quenrix backup file'), { target: { files: [file] } })
  const choose = (content: string) => chooseFile(new File([content], 'mine.json'))
  // Valid JSON with the right key but the wrong value, so being parseable is not enough to pass as
  // a backup.
  choose('{"quenrix": "something else"}')
  await screen.findByText(/^That is not a Quenrix backup file\. A locked one/)
  // The button still says "Create wallet", because with no backup accepted `isSameWallet` is
  // false. It turns into "Restore wallet" further down, once a file counts.
  fireEvent.click(button('Create wallet'))
  await screen.findByText(/^Choose your Quenrix backup file/)
  // The number of entries in `wallets` gives the "2 wallets" in the hint. The entries themselves
  // can be empty for this check.
  const backup = JSON.stringify({ quenrix: 'wallet backup', wallets: [{}, {}] })
  // A backup file is also accepted in the field for wallet files.
  fireEvent.change(screen.getByLabelText('Restore from a wallet file'), {
    target: { files: [new File([backup], 'mine.json')] },
  })
  await screen.findByText(/: 2 wallets\./)
  // A file that can't be read also clears the earlier choice.
  const away = new File([], 'cloud.json')
  // Stands for a file that is listed on the device but fails when read, such as one kept in the
  // cloud.
  away.text = () => Promise.reject(new DOMException('The requested file could not be read', 'NotReadableError'))
  chooseFile(away)
  await screen.findByText(/^cloud\.json could not be read/)
  fireEvent.change(screen.getByLabelText('Restore from a wallet file'), { target: { files: [away] } })
  // Two matches, because each of the two file fields reports its own failure.
  await waitFor(() => expect(screen.getAllByText(/cloud\.json could not be read/)).toHaveLength(2))
  fireEvent.click(button('Create wallet'))
  await screen.findByText(/^Choose your Quenrix backup file/)
  choose(backup)
  await screen.findByText(/: 2 wallets\./)
  fireEvent.click(button('Restore wallet'))
  await waitFor(() => expect(onUnlocked).toHaveBeenCalled())
  // The backup text is the fifth argument, after the password and three empty slots for the other
  // sources.
  expect(facade.argsOf('vault.create')).toEqual([['correct horse', undefined, undefined, undefined, backup]])
})

test('a backup file can be chosen even if the phone takes it for another kind of file', async () => {
  show({ status: EMPTY })
  fireEvent.click(await screen.findByLabelText('I already have one'))
  fireEvent.click(button('Quenrix backup file'))
  // An empty `accept` sets no filter, so the file picker does not grey out a backup whose type the
  // phone got wrong.
  for (const label of ['Restore from a wallet file', 'Your Quenrix backup file'])
    expect(screen.getByLabelText<HTMLInputElement>(label).accept).toBe('')
})

test('a locked backup can be chosen in the field for open ones', async () => {
  const { facade } = show({ status: EMPTY, importFile: true })
  fireEvent.click(await screen.findByLabelText('I already have one'))
  fireEvent.click(button('Quenrix backup file'))
  // Set before the file is chosen, because the screen reads the status again right after the
  // import and must then find a wallet to open.
  facade.set({ vault: { status: LOCKED } })
  const locked = '{"version":1,"ciphertext":"AAAA"}'
  fireEvent.change(screen.getByLabelText('Your Quenrix backup file'), {
    target: { files: [new File([locked], 'mine.json')] },
  })
  await screen.findByText('Wallet file restored. Enter its password above.')
  expect(facade.argsOf('vault.importFile')).toEqual([[locked]])
})

// Covers the whole way out: two failed tries, the options, the typed confirmation, and the create
// form that follows.
test('after two wrong passwords, the user can start over, but has to type the exact words', async () => {
  const { facade } = show({ status: LOCKED, unlock: new Failure('wrong-password', 'Wrong password.'), reset: true })
  await screen.findByText('Savings is locked.')
  for (const wrong of ['first try', 'second try']) {
    // Checked before each try, so after zero and after one wrong password. The button may appear
    // only after the second.
    expect(screen.queryByRole('button', { name: 'I cannot get in' })).toBeNull()
    type('Password', wrong)
    fireEvent.click(button('Open wallet'))
    await screen.findByText('Wrong password.')
    // After a wrong password the field is emptied and focused again. Waiting for both keeps the
    // next round from typing into a field that is about to be cleared.
    await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText('Password')))
    await waitFor(() => expect(screen.getByLabelText('Password')).toHaveProperty('value', ''))
  }
  fireEvent.click(button('I cannot get in'))
  type('Type START OVER to confirm', 'start over')
  expect(button('Start over with an empty wallet').disabled).toBe(true)
  // Spaces around the words are ignored, but lower case is not accepted, as the disabled button
  // above shows.
  type('Type START OVER to confirm', ' START OVER ')
  // Without this the screen would read the old status again and show the form for opening a wallet
  // instead of the one for creating it.
  facade.set({ vault: { status: EMPTY } })
  fireEvent.click(button('Start over with an empty wallet'))
  expect(await screen.findByLabelText('Password again')).toHaveProperty('value', '')
  // Somebody who starts over probably has a phrase or a file to bring back, so that choice is
  // already selected.
  expect(screen.getByRole('radio', { name: 'I already have one' })).toHaveProperty('checked', true)
})

test('the notice that the wallet file was restored outlives a reload, until the wallet is opened', async () => {
  show({ status: { ...LOCKED, unreadable: 'It is damaged.' }, importFile: true })
  await screen.findByText('It is damaged.')
  chooseFile('{}')
  await screen.findByText(/^Wallet file restored/)
  // Unmounts the screen but leaves `sessionStorage` alone, which is what a reload of the page
  // does.
  cleanup()
  const { onUnlocked } = show({ status: LOCKED, unlock: newWalletState() })
  await screen.findByText(/^Wallet file restored/)
  type('Password', 'correct horse')
  fireEvent.click(button('Open wallet'))
  await waitFor(() => expect(onUnlocked).toHaveBeenCalled())
  // Opening the wallet has removed the note, so this second reload must show the plain locked
  // screen.
  cleanup()
  show({ status: LOCKED })
  await screen.findByText('Savings is locked.')
  expect(screen.queryByText(/^Wallet file restored/)).toBeNull()
})

test('if the wallet file is damaged, the other options show at once, and another file can replace it', async () => {
  const { facade } = show({
    status: { ...LOCKED, unreadable: 'The wallet file on this phone is damaged.', backup: 'bad' },
    importFile: true,
  })
  await screen.findByText('The wallet file on this phone is damaged.')
  expect(screen.getByText('The backup on this device is damaged too.')).toBeTruthy()
  // An open backup has no password of its own, so it cannot replace the locked wallet file. The
  // user is sent to the create form, which takes such files.
  chooseFile(JSON.stringify({ quenrix: 'wallet backup', wallets: [{}] }))
  await screen.findByText('That backup file is not locked. Start over below, then choose it there.')
  facade.set({ vault: { status: LOCKED } })
  chooseFile('{}')
  await screen.findByText('Wallet file restored. Enter its password above.')
  await waitFor(() => expect(screen.queryByRole('heading', { name: 'Options' })).toBeNull())
  // Only the second file reached the vault. The open backup was turned away before any call.
  expect(facade.argsOf('vault.importFile')).toEqual([['{}']])
})

test('if the status of the wallet cannot be read, the user can still type their password', async () => {
  // The read itself fails here, unlike a status that reports a damaged file. The screen still
  // treats the wallet as existing, so nobody is led to create a new one over it.
  show({ status: new Error('No storage.') })
  await screen.findByText('No storage.')
  expect(screen.getByLabelText('Password')).toBeTruthy()
  expect(screen.getByText('There is no backup on this device.')).toBeTruthy()
})

test('if the browser may not store anything, the user is told to allow site data', async () => {
  // Browsers that block site data throw on the mere access to `localStorage`, so the getter is
  // mocked and not a method of the storage.
  vi.spyOn(globalThis, 'localStorage', 'get').mockImplementation(() => {
    throw new DOMException('Access is denied for this document.', 'SecurityError')
  })
  show({ status: { ...EMPTY, exists: true, unreadable: 'The request was denied.' } })
  // Also matches a "Could not open" message, so if that one appears instead, the next check fails
  // with its text.
  const { textContent } = await screen.findByText(/cookies|Could not open/)
  expect(textContent).toMatch(/Allow cookies and site data/)
})

test('if the wallet is open in another tab, the user can only try again', async () => {
  const { facade } = show({ status: { ...LOCKED, elsewhere: 'Your wallet is open in another tab.' } })
  await screen.findByText('Your wallet is open in another tab.')
  // The full list of buttons is compared, which also proves that neither the password form nor the
  // options are offered.
  expect(screen.getAllByRole('button').map((found) => found.textContent)).toEqual(['Try again'])
  facade.set({ vault: { status: LOCKED } })
  fireEvent.click(button('Try again'))
  await screen.findByLabelText('Password')
})

test('if the app did not load, the password stays typed, and starting over is not offered', async () => {
  show({ status: LOCKED, unlock: new Failure('refused', 'This part of Quenrix did not load.') })
  // Three rounds are more than the two wrong passwords that bring up the options, so this shows
  // that a "refused" failure is not counted as one.
  for (let time = 0; time < 3; time++) {
    await screen.findByLabelText('Password')
    type('Password', 'correct horse')
    fireEvent.click(button('Open wallet'))
    await screen.findByText('This part of Quenrix did not load.')
    // The form is busy until the failure has been handled, and a click on a disabled button would
    // be lost.
    await waitFor(() => expect(button('Open wallet').disabled).toBe(false))
  }
  expect(screen.getByLabelText<HTMLInputElement>('Password').value).toBe('correct horse')
  expect(screen.queryByRole('button', { name: 'I cannot get in' })).toBeNull()
})

test('if the app did not load, it offers to start again once its server answers', async () => {
  // Only the first request fails, and later ones get an answer. The first try therefore finds the
  // server away, and the second finds it back.
  const served = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Load failed'))
  served.mockResolvedValue(new Response())
  show({ status: LOCKED, unlock: new Failure('refused', NOT_LOADED) })
  await screen.findByLabelText('Password')
  type('Password', 'correct horse')
  fireEvent.click(button('Open wallet'))
  await screen.findByText(NOT_LOADED)
  // Once the button is enabled, the first try is over, so the missing "Start Quenrix again" below
  // is a result and not just too early a look.
  await waitFor(() => expect(button('Open wallet').disabled).toBe(false))
  expect(screen.queryByRole('button', { name: 'Start Quenrix again' })).toBeNull()
  fireEvent.click(button('Open wallet'))
  await screen.findByRole('button', { name: 'Start Quenrix again' })
})
