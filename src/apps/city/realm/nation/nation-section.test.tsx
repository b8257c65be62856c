/*
 * Runs the nation section and its editor against made-up network answers and a fake wallet. Each
 * test holds a flag that its request handler reads on every call, so flipping the flag midway
 * makes the network fail or recover while the section stays on screen. The tests then go through
 * the same buttons and fields as a player.
 */
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { useRead } from '#ui/use-read.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../../test/samples.ts'
import { readDeeds } from '../../home/deeds.ts'
import { JUNIPER } from '../answers.testing.ts'
import { NationSection } from './nation-section.tsx'

/**
 * Replaced by each test with what `answerRequests` returns. The empty function lets `afterEach`
 * run even if a test fails before that.
 */
let putBack = () => {}
afterEach(() => {
  // Unmounts first, so that no component is still on screen when the made-up answers are taken
  // away.
  cleanup()
  putBack()
})

/**
 * Reads the deeds outside the section and passes them in, since `NationSection` takes that read as
 * a prop.
 */
function Section({ me }: { me: string }) {
  const deeds = useRead(me, readDeeds, { isEmpty: () => false })
  return <NationSection me={me} hasWallet deeds={deeds} onOpen={() => {}} />
}

test('a nation that was just renamed has its new name in the editor, even if the network does not answer', async () => {
  // Turns true once the new name has been sent. From then on reading the nation gives a 503, so
  // the new name can only come from what the section itself remembers.
  let isSilent = false
  const { address: me } = IDENTITY
  // Without a capital the draft does not depend on the player's plots, whose request is answered
  // with a 503 in this test.
  const view = { addr: me, number: 1, name: 'Lena', nation: { ...JUNIPER, capital: null }, realm: {}, head: null }
  putBack = answerRequests(async (url) => {
    if (url.includes('/sponsor')) {
      isSilent = true
      return Response.json({ txid: 'a'.repeat(64) })
    }
    return url.includes(`/nation/${me}`) && !isSilent ? Response.json(view) : new Response('', { status: 503 })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY, signRecord: (record) => ({ ...record, t: 1, sig: '' }) as never } })
  render(<Section me={me} />)
  // Waits for the button, because the card appears only after the realm has been read.
  const change = async () => fireEvent.click(await screen.findByRole('button', { name: 'Change' }, { timeout: 5_000 }))
  const name = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'Name' })
  await change()
  fireEvent.change(name(), { target: { value: 'Lantern Coast' } })
  fireEvent.click(screen.getByRole('button', { name: 'Save the nation' }))
  // The dialog closes when the write has succeeded, so this must pass before the editor is opened
  // a second time.
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  // A newly opened editor builds a new draft, so the name checked next comes from the section and
  // not from the earlier typing.
  await change()
  expect(name().value).toBe('Lantern Coast')
})

test("if the player's plots could not be read, the editor says so, and tries again when asked", async () => {
  // Affects the request for plots alone; the nation's own address answers throughout.
  let isDown = true
  // The realm lists a city on plot 5.1 although the player's plots cannot be read, so the editor
  // has a city to offer but no proof that the plot is held.
  const realm = {
    deeds: 1,
    people: 10,
    seats: [],
    cities: [{ parcel: '5.1', name: 'Harbor End', pop: 10, year: 1890 }],
  }
  const view = { addr: '1Lena', number: 1, name: 'Lena', nation: null, realm, head: null }
  putBack = answerRequests(async (url) => {
    if (url.includes('/nation/1Lena')) return Response.json(view)
    return url.includes('/founded/') && !isDown
      ? Response.json({ deeds: [{ parcel: '5.1' }] })
      : new Response('', { status: 503 })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  render(<Section me="1Lena" />)
  fireEvent.click(await screen.findByRole('button', { name: 'Found your nation' }, { timeout: 5_000 }))
  const proclaim = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Proclaim the nation' })
  await screen.findByText(/^Your plots could not be read/)
  // Not knowing the plots must not be reported as not holding one, yet it still has to keep the
  // nation from being proclaimed.
  expect([screen.queryByText('That plot is not one of yours.'), proclaim().disabled]).toEqual([null, true])
  // Flipped before the click, so that the repeated request finds plot 5.1.
  isDown = false
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  // The button is enabled without any typing, because the editor checks its draft again when the
  // plots arrive.
  await waitFor(() => expect(proclaim().disabled).toBe(false))
  expect(screen.queryByText(/^Your plots could not be read/)).toBeNull()
})
