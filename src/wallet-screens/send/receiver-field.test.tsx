// @vitest-environment happy-dom
import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { faceList } from '#people/faces.ts'
import { holderList } from '#people/holders.ts'
import { ReceiverField } from './receiver-field.tsx'

afterEach(cleanup)

test('an iPhone does not turn the name of who gets the money into another word', () => {
  const nobody = { kind: 'person', who: null, isOwn: false, disabled: false, failed: false } as const
  render(<ReceiverField text="theo" {...nobody} onChange={() => {}} />)
  expect(screen.getByLabelText('Send to').getAttribute('autocorrect')).toBe('off')
})

test('a number is only called unknown once the list of numbers has arrived', async () => {
  let areNumbersDown = true
  const putBack = answerRequests(async (url) => {
    if (String(url).includes('/api/faces')) return Response.json({ faces: [] })
    return areNumbersDown ? new Response(null, { status: 503 }) : Response.json({ holders: [] })
  })
  await Promise.all([faceList.load(), holderList.load()])
  render(
    <ReceiverField
      text="#1207"
      kind="person"
      who={null}
      isOwn={false}
      disabled={false}
      failed={false}
      onChange={() => {}}
    />,
  )
  expect(screen.queryByText(/^Nobody is known as #1207 yet/)).toBeNull()
  areNumbersDown = false
  await holderList.load(true)
  await waitFor(() => expect(screen.getByText(/^Nobody is known as #1207 yet/)).toBeTruthy())
  putBack()
})
