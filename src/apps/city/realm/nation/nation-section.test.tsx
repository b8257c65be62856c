import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../../test/samples.ts'
import { JUNIPER } from '../answers.testing.ts'
import { NationSection } from './nation-section.tsx'

let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

test('a second change begins with the first one, even if the network does not answer in between', async () => {
  let isSilent = false
  const { address: me } = IDENTITY
  const view = { addr: me, number: 1, name: 'Lena', nation: { ...JUNIPER, capital: null }, realm: {}, head: null }
  putBack = answerRequests(async (url) => {
    if (url.includes('/sponsor')) {
      isSilent = true
      return Response.json({ txid: 'a'.repeat(64) })
    }
    return url.includes(`/nation/${me}`) && !isSilent ? Response.json(view) : new Response('', { status: 503 })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY, signRecord: (record) => ({ ...record, t: 1, sig: '' }) as never } })
  render(<NationSection me={me} hasWallet deeds={[]} onOpen={() => {}} />)
  const change = async () => fireEvent.click(await screen.findByRole('button', { name: 'Change' }, { timeout: 5_000 }))
  const name = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'Name' })
  await change()
  fireEvent.change(name(), { target: { value: 'Lantern Coast' } })
  fireEvent.click(screen.getByRole('button', { name: 'Save the nation' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  await change()
  expect(name().value).toBe('Lantern Coast')
})
