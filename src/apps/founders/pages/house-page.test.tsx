/*
 * Takes the house page through a top-up with a canned answer, a faked wallet and a replaced
 * confirm dialog. It checks that refusing the question about a new address ends the payment before
 * the wallet is asked to send.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { phone, usePhone as putPhone } from '#phone/phone.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { HousePage } from './house-page.tsx'

test('if the house has a new address, it is topped up only after the user agrees', async () => {
  // An earlier top-up address is already remembered and differs from the one in the answer below,
  // which is what makes the page ask.
  localStorage.setItem('quenrix.payees.v1', '{"house top-up":["1HouseOfBefore"]}')
  const facade = fakeFacade({ wallet: { signRecord: async (record) => ({ ...record, pub: IDENTITY.pub, sig: 's' }) } })
  const house = { address: '1Thief', today: {}, days: [], aDay: 0, waiting: { payments: {} } }
  const stop = answerRequests(async () => Response.json(house))
  const questions: string[] = []
  const confirm = async ({ title }: { title: string }) => {
    // The titles are kept so that the test can tell that one question was asked, and which. The
    // false below is the user's refusal.
    questions.push(title)
    return false
  }
  const putBack = putPhone({ dialogs: { ...phone.dialogs, confirm } })
  render(<HousePage />)
  fireEvent.change(await screen.findByLabelText('Sats to put into the house'), { target: { value: '2,000' } })
  // The first press only changes the button's name. The next line finds it by the new one, which
  // names the 2,000 sats.
  fireEvent.click(screen.getByRole('button', { name: /^Top up/ }))
  fireEvent.click(await screen.findByRole('button', { name: 'Yes, send 2,000 sats to the house' }))
  expect(await screen.findByText(/Nothing was paid/)).toBeTruthy()
  expect(questions).toEqual(['Pay the network at a new address?'])
  expect(facade.argsOf('wallet.send')).toEqual([])
  putBack()
  stop()
})
