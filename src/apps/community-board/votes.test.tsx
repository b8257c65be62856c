/*
 * Checks the score beside a post right after a vote and again once the network's own numbers have
 * come in. Each test renders Votes, presses its buttons, and then renders it again with new
 * counts, as a fresh read of the feed would.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { Votes } from './votes.tsx'

// In the third case, an up vote on 2 likes and 1 dislike shows 3 - 1 = 2. Five dislikes from
// others then give 3 - 6 = -3.
test.each([
  ['Vote up', { likes: 3, dislikes: 1 }, '2', '2'],
  ['Vote down', { likes: 2, dislikes: 2 }, '0', '0'],
  ['Vote up', { likes: 3, dislikes: 6 }, '2', '-3'],
  ['Vote down', { likes: 9, dislikes: 2 }, '0', '7'],
])("a vote counts once, and hides nobody else's: %s, then %o", (name, counted, shown, later) => {
  fakeFacade({})
  // Votes are remembered by txid outside the component, so each case needs a txid of its own.
  const post = (votes: object) => <Votes post={{ txid: `${name} ${later}`, ...votes } as never} tell={() => {}} />
  const view = render(post({ likes: 2, dislikes: 1 }))
  fireEvent.click(screen.getByRole('button', { name }))
  expect(screen.getByText(shown)).toBeTruthy()
  view.rerender(post(counted))
  expect(screen.getByText(later)).toBeTruthy()
})

test('a user who votes up, down and up again adds one vote', () => {
  fakeFacade({})
  const post = (likes: number) => <Votes post={{ txid: 'again', likes, dislikes: 1 } as never} tell={() => {}} />
  const view = render(post(2))
  fireEvent.click(screen.getByRole('button', { name: 'Vote up' }))
  // By now, the network has counted the first vote.
  view.rerender(post(3))
  // The count from before the first up vote, 2, must survive both presses: max(3, 2 + 1) - 1 = 2.
  // Starting again from 3 would show 3.
  for (const name of ['Vote down', 'Vote up']) fireEvent.click(screen.getByRole('button', { name }))
  expect(screen.getByText('2')).toBeTruthy()
})
