import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { writingAt } from '#ui/controls/draft.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { NEW_LISTING } from './form.ts'
import { ListingFormView } from './listing-form.tsx'

let putBack = () => {}
afterEach(() => putBack())

const open = () => render(<ListingFormView listing={null} address={null} onDone={() => {}} onClose={() => {}} />)
const type = (name: string, text: string) => fireEvent.change(screen.getByLabelText(name), { target: { value: text } })
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

test('a listing that is changed after it was published is replaced, not published twice, even if its form was closed in between', async () => {
  const replaced: unknown[] = []
  putBack = answerRequests(async (_, init) => {
    replaced.push(JSON.parse(String(init?.body)).payload.replaces)
    return Response.json({ txid: String(replaced.length).repeat(64) })
  })
  fakeFacade({
    wallet: {
      signer: { ...IDENTITY, via: 'quenrix' },
      signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }),
    },
  })
  open()
  type('Where it is', 'https://tea.example')
  type('Name', 'Tea')
  await press('Publish')
  await screen.findByText(/^Listed/)
  type('Name', 'Green tea')
  cleanup()

  open()
  expect(screen.getByLabelText<HTMLInputElement>('Name').value).toBe('Green tea')
  await press('Publish the change')
  await screen.findByText(/^Changed/)
  expect(replaced).toEqual([undefined, '1'.repeat(64)])
  cleanup()

  // A draft that was published is removed when the form closes, so the next listing starts empty.
  open()
  expect(screen.getByLabelText<HTMLInputElement>('Name').value).toBe('')
  expect(screen.getByRole('button', { name: 'Publish' })).toBeTruthy()
})

test('if the phone ended the app after a listing was published, the next listing starts empty and does not replace it', () => {
  open()
  cleanup()
  // What a restart brings back.
  const form = () => ({ ...NEW_LISTING, name: 'Tea' })
  writingAt('listing undefined', {}).change({ form: form(), published: { txid: '1'.repeat(64), form: form() } })
  open()
  expect(screen.getByLabelText<HTMLInputElement>('Name').value).toBe('')
  expect(screen.getByRole('button', { name: 'Publish' })).toBeTruthy()
})
