/*
 * Runs the whole app with a wallet that fails at first, and checks that the button asks the wallet
 * itself again, not just the network.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import VivEvizu from './city.tsx'

test('if the wallet could not give the address, "Try again" asks it again', async () => {
  setHosts({ reader: 'https://reader.invalid' })
  // Only the deeds get an answer. Their URL needs the address, so plot 7.1 can't appear before the
  // wallet has given it.
  const putBack = answerRequests(async (url) =>
    url.includes('/founded/')
      ? Response.json({ deeds: [{ parcel: '7.1' }] })
      : Response.json({ error: 'The network is being mended.' }, { status: 503 }),
  )
  const facade = fakeFacade({ wallet: { identityAddress: new Error('The wallet is busy.') } })
  render(<VivEvizu />)
  const again = await screen.findByRole('button', { name: 'Try again' })
  // Counted before the click, so that exactly one further request is proved.
  const asked = facade.argsOf('wallet.identityAddress').length
  facade.set({ wallet: { identityAddress: { address: '1Ann', pub: '' } } })
  fireEvent.click(again)
  expect(facade.argsOf('wallet.identityAddress')).toHaveLength(asked + 1)
  await screen.findByText(/^Plot 7.1/)
  putBack()
})
