// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { ReceiveTarget } from '#common/types/payments.ts'
import { forgetWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleSources, YOURS_ID } from '../../../test/samples.ts'
import ReceiveScreen from './receive-screen.tsx'

afterEach(() => {
  cleanup()
  forgetWaitingPayments()
})

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })

function show(answers: FacadeAnswers, focusSourceId: string | null = null) {
  const facade = fakeFacade({ paymail: { mine: [] }, pay: { waiting: [] }, ...answers })
  render(
    <ReceiveScreen
      sources={sampleSources()}
      selected={[MAIN_ID, YOURS_ID]}
      identitySourceId={MAIN_ID}
      focusSourceId={focusSourceId}
      funnel
    />,
  )
  return facade
}

test("one wallet's address never stands under another's name", async () => {
  const answers = new Map<string, (target: ReceiveTarget) => void>()
  show({
    wallet: { receiveAddress: (id) => new Promise((resolve) => answers.set(String(id), resolve)) },
  })
  const answer = (sourceId: string, address: string) =>
    act(async () => answers.get(sourceId)?.({ address, path: 'm/0', sourceId }))
  await answer(MAIN_ID, IDENTITY.address)
  expect(screen.getByText(IDENTITY.address)).toBeTruthy()

  fireEvent.click(button('Receive into an older wallet instead'))
  fireEvent.change(screen.getByLabelText('Older wallet'), { target: { value: YOURS_ID } })
  expect(screen.getByText('Address in Old Yours wallet')).toBeTruthy()
  expect(screen.queryByText(IDENTITY.address)).toBeNull()
  fireEvent.click(button('Back to your Quenrix address'))
  await answer(YOURS_ID, '1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo')
  expect(screen.queryByText('1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo')).toBeNull()
})

test('a payment can be taken or sent back, never both', async () => {
  const payment = { messageId: '7', sender: IDENTITY.pub, token: { amount: 1200 } }
  let taken = () => {}
  let waiting = [payment]
  const facade = show({
    wallet: { receiveAddress: { address: IDENTITY.address, path: 'identity', sourceId: MAIN_ID } },
    pay: {
      waiting: () => waiting,
      accept: () =>
        new Promise<void>((resolve) => {
          taken = resolve
        }),
      decline: null,
    },
  })
  await screen.findByText('1,200 sats')
  fireEvent.click(button('Accept'))
  expect(button('Send back').disabled).toBe(true)
  fireEvent.click(button('Send back'))
  waiting = []
  await act(async () => taken())
  expect(await screen.findByText('1,200 sats are yours.')).toBeTruthy()
  expect(facade.argsOf('pay.decline')).toEqual([])
})
