/*
 * Checks that the Den answers each new request for a small app, also when the same name is asked
 * for twice. Requests get made-up registry answers, and a rerender stands for asking again.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import Den from './den.tsx'

/**
 * Does nothing until a test replaces it with what `answerRequests` returned; it runs after each
 * test.
 */
let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

test('a small app that is asked for is shown each time, even over another one', async () => {
  const tods = ['clock', 'dice'].map((name, at) => ({
    outpoint: `${'a'.repeat(64)}_${at}`,
    name,
    title: `The ${name}`,
  }))
  putBack = answerRequests(async () => Response.json({ tods }))
  // Every call makes a new `at` object, and that is what makes the same place a new request.
  const den = (place: string) => <Den at={{ place }} onOpenApp={() => true} />
  // `findByRole` rejects when no such dialog appears, so a missing sheet fails the test there.
  const shown = async (title: string) => (await screen.findByRole('dialog', { name: title })) !== null
  const { rerender } = render(den('clock'))
  expect(await shown('The clock')).toBe(true)
  fireEvent.click(screen.getByRole('button', { name: 'Close' }))
  expect(screen.queryByRole('dialog')).toBeNull()
  rerender(den('clock'))
  expect(await shown('The clock')).toBe(true)
  fireEvent.click(screen.getByRole('button', { name: 'Close' }))
  fireEvent.click(await screen.findByRole('button', { name: /^.*The dice/ }))
  rerender(den('clock'))
  expect(await shown('The clock')).toBe(true)
})

test('a small app that was not found is looked for again when it is asked for again', async () => {
  let tods: object[] = []
  // Reads `tods` at the time of each request, so assigning it later changes the next answer.
  putBack = answerRequests(async () => Response.json({ tods }))
  const den = () => <Den at={{ place: 'clock' }} onOpenApp={() => true} />
  const { rerender } = render(den())
  await screen.findByText(/called “clock”/)
  tods = [{ outpoint: `${'a'.repeat(64)}_0`, name: 'clock', title: 'The clock' }]
  rerender(den())
  expect(await screen.findByRole('dialog', { name: 'The clock' })).toBeTruthy()
})
