/*
 * Renders the front page against a faked feed answer with a single post of 50,000 letters, and
 * checks that the button with its title stays short.
 */
import { render, screen } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { Front } from './front.tsx'

test('the list shows only the start of an endless title, which would take the browser seconds to lay out', async () => {
  const posts = [{ txid: 'a'.repeat(64), body: 'ب'.repeat(50_000), ts: 1_800_000_000 }]
  onTestFinished(answerRequests(async () => Response.json({ posts })))
  const nothing = () => {}
  const boards = { state: 'empty' as const, data: [], error: null, reading: false, again: nothing }
  const does = { onBoard: nothing, onSort: nothing, open: nothing, tell: nothing }
  render(<Front boards={boards} board={null} sort="new" version="" {...does} />)
  // The posts are read asynchronously, so the test has to wait for the button to appear.
  expect((await screen.findByRole('button', { name: /^ب/ })).textContent?.length).toBeLessThan(2_000)
})
