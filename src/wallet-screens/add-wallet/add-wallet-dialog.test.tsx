// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import type { PhraseProbe } from '#common/types/facade-wallet.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { sampleState } from '../../../test/samples.ts'
import AddWalletDialog from './add-wallet-dialog.tsx'

afterEach(cleanup)

const WORDS = 'legal winner thank year wave sausage worth useful legal winner thank yellow'

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
const press = (name: string) => fireEvent.click(button(name))
const type = (name: string, text: string) =>
  fireEvent.change(screen.getByRole('textbox', { name }), { target: { value: text } })

function show(wallet: FacadeAnswers['wallet'], vault: FacadeAnswers['vault'] = { keptFiles: [] }) {
  const facade = fakeFacade({ wallet, vault })
  const onClose = vi.fn()
  render(<AddWalletDialog busy={false} onState={() => {}} onClose={onClose} />)
  return { facade, onClose }
}

test.each([
  ['Recovery phrase', true],
  ['Yours backup', true],
  ['Twetch wallet', true],
  ['Watch an address', false],
])('"%s" warns of wallets that somebody else made: %s', (way, isWarned) => {
  show({})
  press('Private key')
  press(way)
  expect(screen.queryByText(/^If somebody else gave you this wallet/) !== null).toBe(isWarned)
})

test.each([
  ['Recovery phrase', 'My phrase has an extra password', 'Extra password (BIP39 passphrase)'],
  ['Private key', 'Recover a tripcode', 'The secret after the #'],
])('no browser takes a secret of another wallet for the password of this one: %s', (way, more, name) => {
  show({})
  press(way)
  press(more)
  // Browsers save and fill every field of the type "password", whatever it says about itself.
  const field = screen.getByLabelText<HTMLInputElement>(name)
  expect([field.type, field.matches('[data-secret]')]).toEqual(['text', true])
  fireEvent.click(screen.getByRole('button', { name: /^Show / }))
  expect(field.matches('[data-secret]')).toBe(false)
})

test.each(['Recovery phrase', 'Twetch wallet', 'Private key', 'Yours backup'])(
  'what helps with writing leaves words and keys alone: %s',
  (way) => {
    show({})
    press('Watch an address')
    press(way)
    const boxes = [...document.querySelectorAll('textarea')]
    const said = ['spellcheck', 'writingsuggestions', 'data-gramm']
    expect(boxes.map((box) => said.map((name) => box.getAttribute(name)))).toEqual([['false', 'false', 'false']])
  },
)

const probe = (used: boolean, usedInYours: boolean): PhraseProbe => ({
  identityAddress: '1Quenrix',
  used,
  yours: { identityAddress: '1Yours', used: usedInYours },
})

const kinds: [known: PhraseProbe | Error, name: string, kind: boolean | 'yours'][] = [
  [probe(true, true), 'Quenrix', true],
  [probe(false, true), 'Yours', 'yours'],
  [probe(false, false), 'Imported wallet', false],
  [new Error('No network.'), 'Imported wallet', false],
]
test.each(kinds)('a phrase is added as the kind of wallet that it was: %j', async (known, name, kind) => {
  const { facade, onClose } = show({ probePhrase: known, addMnemonic: sampleState() })
  press('Recovery phrase')
  // Many people write their phrase down like this.
  const numbered = WORDS.split(' ').map((word, at) => `${at + 1}. ${word.toUpperCase()}\n`)
  type('Your 12 or 24 word recovery phrase', numbered.join(''))
  // Press before the dialog has asked what the phrase was used for.
  press('Find everything')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(facade.argsOf('wallet.addMnemonic')).toEqual([[WORDS, name, '', kind]])
})

test('if the chain did not say what a phrase was used for, it is asked again before the wallet is added', async () => {
  const silent: PhraseProbe = { ...probe(false, false), unanswered: true }
  const answers = [silent, probe(true, false)]
  const { facade, onClose } = show({ probePhrase: () => answers.shift() ?? silent, addMnemonic: sampleState() })
  press('Recovery phrase')
  type('Your 12 or 24 word recovery phrase', WORDS)
  await screen.findByRole('checkbox', { name: /^Restore as a Quenrix wallet/ })
  press('Find everything')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(facade.argsOf('wallet.addMnemonic')).toEqual([[WORDS, 'Quenrix', '', true]])
})

test('the user can change the suggested kind of wallet, but only for the words that are typed', async () => {
  const { facade, onClose } = show({ probePhrase: probe(true, false), addMnemonic: sampleState() })
  press('Recovery phrase')
  type('Your 12 or 24 word recovery phrase', WORDS)
  const tick = () => screen.findByRole<HTMLInputElement>('checkbox', { name: /^This is a Quenrix wallet/ })
  fireEvent.click(await tick())
  expect((await tick()).checked).toBe(false)
  type('Your 12 or 24 word recovery phrase', WORDS.replace('yellow', 'zoo'))
  expect((await tick()).checked).toBe(true)
  fireEvent.click(await tick())
  press('Find everything')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(facade.argsOf('wallet.addMnemonic')[0]?.[3]).toBe(false)
})

test('after "Other words", the user has to confirm again that they wrote the words down', async () => {
  const phrases = [WORDS, WORDS.replace('yellow', 'zoo')]
  const { facade, onClose } = show({ newSeed: () => phrases.shift() ?? '', addMnemonic: sampleState() })
  const written = () => screen.findByRole<HTMLInputElement>('checkbox', { name: /^I have written them down/ })
  press('Create new')
  fireEvent.click(await written())
  press('Other words')
  await screen.findByText('zoo')
  // The new words are above the button, so the focus moves to their heading for people who use a screen reader.
  expect(document.activeElement?.textContent).toBe('Write these 12 words down, in order')
  expect((await written()).checked).toBe(false)
  expect(button('Create it').disabled).toBe(true)
  fireEvent.click(await written())
  press('Create it')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(facade.argsOf('wallet.addMnemonic')).toEqual([[WORDS.replace('yellow', 'zoo'), 'New wallet', '']])
})

test('after a failure, the error is shown and the typed keys are still there', async () => {
  const { onClose } = show({ addWif: new Failure('refused', 'The network did not answer.') })
  const key = 'KwntMbt59tTsj8xqpqYqRRWufyjGunvhSyeMo3NTYpFYzZbXJ5Hp'
  press('Private key')
  type('Private keys', `${key}, ${key};\nL${key.slice(1)}`)
  expect(screen.getByText('2 keys found.')).toBeTruthy()
  press('Find everything')
  await screen.findByText('The network did not answer.')
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Private keys' }).value).toContain(key)
  expect(onClose).not.toHaveBeenCalled()
  // The error disappears as soon as the user types.
  type('Private keys', key)
  expect(screen.queryByText('The network did not answer.')).toBeNull()
})

test.each([
  ['Backup file', 'A Quenrix backup file'],
  ['Yours backup', 'The file Yours exports'],
])('%s: an error shows that a file cannot be read, until another one is read', async (way, label) => {
  show({})
  if (way !== 'Yours backup') press(way)
  const choose = (file: File) => fireEvent.change(screen.getByLabelText(label), { target: { files: [file] } })
  const away = new File([], 'cloud.json')
  away.text = async () => Promise.reject(new DOMException('The requested file could not be read', 'NotReadableError'))
  choose(away)
  await screen.findByText(/^cloud\.json could not be read/)
  choose(new File(['{}'], 'mine.json'))
  await screen.findByText('Read mine.json.')
  expect(screen.queryByText(/could not be read/)).toBeNull()
})

test('only a locked file needs its password', async () => {
  const { facade, onClose } = show({ addFromFile: sampleState() })
  const choose = (content: object) =>
    fireEvent.change(screen.getByLabelText('A Quenrix backup file'), {
      target: { files: [new File([JSON.stringify(content)], 'mine.json')] },
    })
  press('Backup file')
  choose({ quenrix: 'wallet backup', wallets: [{}] })
  await screen.findByText('Read mine.json: a backup file of 1 wallet, not locked.')
  expect(button('Bring them in').disabled).toBe(false)
  const locked = { version: 1, ciphertext: 'ab' }
  choose(locked)
  fireEvent.change(await screen.findByLabelText('The password it was saved with'), { target: { value: 'old one' } })
  press('Bring them in')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(facade.argsOf('wallet.addFromFile')).toEqual([[JSON.stringify(locked), 'old one']])
})

test('a wallet that was left on this device can be added with its old password', async () => {
  const locked = '{"version":1,"ciphertext":"ab"}'
  const { facade, onClose } = show(
    { addFromFile: sampleState() },
    { keptFiles: [Date.UTC(2026, 4, 20, 12), Date.UTC(2025, 4, 20, 12)], readKeptFile: locked },
  )
  press('Backup file')
  const kept = within(await screen.findByRole('group', { name: 'Wallets kept on this device since' })).getAllByRole(
    'button',
  )
  expect(kept.map(({ textContent }) => /20\d\d/.exec(textContent)?.[0])).toEqual(['2026', '2025'])
  fireEvent.click(kept[1] as HTMLElement)
  fireEvent.change(await screen.findByLabelText('The password it was saved with'), { target: { value: 'old one' } })
  press('Bring them in')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(facade.argsOf('vault.readKeptFile')).toEqual([[Date.UTC(2025, 4, 20, 12)]])
  expect(facade.argsOf('wallet.addFromFile')).toEqual([[locked, 'old one']])
})
