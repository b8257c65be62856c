// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import BackupDialog from './backup-dialog.tsx'
import { phraseIn } from './ways.ts'

// The tests share one document, so a dialog left from an earlier test would make the queries by
// role find two of each button.
afterEach(cleanup)

/**
 * The double space, comma and exclamation mark in the first label test how it is turned into a
 * file name. The second wallet has no secrets to show.
 */
const WALLETS = [
  { id: 'own', label: 'My  savings, 2026!', kind: 'mnemonic' as const },
  { id: 'seen', label: 'Shop', kind: 'watch' as const },
]

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
const choose = (how: string) => fireEvent.click(screen.getByRole('radio', { name: how }))
const typePassword = () =>
  fireEvent.change(screen.getByLabelText('Your Quenrix password'), { target: { value: 'correct horse' } })

/**
 * Renders the dialog against a fake facade with the given answers, and returns the facade so that
 * a test can read the calls or change the answers.
 */
function show(wallet: FacadeAnswers['wallet'], start?: string) {
  const facade = fakeFacade({ wallet })
  render(<BackupDialog wallets={WALLETS} start={start} onClose={() => {}} />)
  return facade
}

test('the recovery phrase of a wallet can be shown, and shared as a text file', async () => {
  const facade = show({ backup: () => ({ text: 'legal winner' }) as never, saveText: { saved: true, path: '' } }, 'own')
  typePassword()
  press('Show the recovery phrase')
  await screen.findByText('legal winner')
  press('Share as a text file')
  await screen.findByText('Done.')
  // The password goes along as typed, and `ids` holds just the chosen wallet.
  expect(facade.argsOf('wallet.backup')).toEqual([[{ ids: ['own'], how: 'words', password: 'correct horse' }]])
  // "My  savings, 2026!" becomes "my-savings-2026": runs of spaces and punctuation turn into one
  // hyphen, and none is left at the end.
  expect(facade.argsOf('wallet.saveText')[0]?.[1]).toMatch(/^quenrix-my-savings-2026-recovery-phrase-\d{4}-\d\d-\d\d$/)
})

test('a wallet that only watches addresses has no phrase, but can be saved as a file', async () => {
  const facade = show({ backup: { saved: true, path: 'a.json' } as never }, 'seen')
  // The recovery phrase is the way chosen at first, so the notice is there before any press, and
  // the password field is missing until a file is chosen.
  expect(screen.getByText(/^This wallet only watches addresses/)).toBeTruthy()
  expect(screen.queryByLabelText('Your Quenrix password')).toBeNull()
  choose('Backup file')
  typePassword()
  press('Share the file')
  await screen.findByText('Done.')
  expect(facade.argsOf('wallet.backup')).toEqual([[{ ids: ['seen'], how: 'file', password: 'correct horse' }]])
})

// No wallet has the id "removed", so the dialog falls back to everything, and the request carries
// no `ids` at all.
test('all wallets are backed up if the chosen one is gone, and a canceled share is not an error', async () => {
  const facade = show({ backup: new Failure('declined', 'Sharing was canceled.') }, 'removed')
  choose('Locked backup file')
  typePassword()
  press('Share the file')
  await screen.findByText('Canceled.')
  expect(screen.queryByRole('alert')).toBeNull()
  expect(facade.argsOf('wallet.backup')).toEqual([[{ how: 'locked', password: 'correct horse' }]])
  // The password stays in its field after a canceled share, so the second press sends the request
  // again without typing. This time the failure has to appear as an alert.
  facade.set({ wallet: { backup: new Failure('wrong-password', 'Wrong password.') } })
  press('Share the file')
  await waitFor(() => expect(screen.getByRole('alert').textContent).toContain('Wrong password.'))
})

const PHRASE = 'legal winner thank year wave sausage worth useful legal winner thank yellow'
// The heading above the first phrase has capital letters, so it isn't taken for a phrase, and as
// it stands above the words, it doesn't set `more`. Two phrases give null even when they are
// equal, and so does a private key, which is a single word with capitals.
test.each([
  [`Backup\nAnyone who has these words\n\nMine\n  ${PHRASE}\n`, { phrase: PHRASE, more: false }],
  // A passphrase below the words belongs to the wallet, too, so the user has to see it.
  [`Mine\n  ${PHRASE}\n  Passphrase: x\n`, { phrase: PHRASE, more: true }],
  [`Mine\n  ${PHRASE}\n\nOther\n  ${PHRASE}\n`, null],
  ['Mine\n  KwntMbt59tTsj8xqpqYqRRWufyjGunvhSyeMo3NTYpFYzZbXJ5Hp\n', null],
])('the phrase in a backup: %j', (text, found) => expect(phraseIn(text)).toEqual(found))
