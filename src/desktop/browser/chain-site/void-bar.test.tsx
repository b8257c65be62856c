/*
 * Checks that a text written for a site's board outlives the components that show it. Both tests
 * draw the bar with a faked wallet and a network that answers with an empty list. Each uses its
 * own site key, because drafts are kept by key and would otherwise carry over from one test to the
 * other.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { VoidBar } from './void-bar.tsx'

test('an unfinished post for the board is still there after a look at the posting pocket', async () => {
  const putBack = answerRequests(async () => Response.json([]))
  fakeFacade({ wallet: { identityAddress: IDENTITY, voidBoard: { address: '1board' } } })
  render(<VoidBar siteKey="tea" />)
  // The selector picks the bar's own button, since the open sheet has the same word as its title.
  const open = () => fireEvent.click(screen.getByText('Board', { selector: 'footer > button' }))
  const words = () => screen.getByLabelText<HTMLTextAreaElement>('Write without a name')
  open()
  fireEvent.change(words(), { target: { value: 'Meet me at the pier' } })
  fireEvent.click(screen.getByText('Posting pocket'))
  expect(screen.queryByLabelText('Write without a name')).toBeNull()
  open()
  expect(words().value).toBe('Meet me at the pier')
  // Lets the reading of the board finish before the faked network is taken away.
  await screen.findByText('Nobody has written here yet.')
  putBack()
})

test('a post whose answer was lost is sent again as the same one, even if the site was closed in between', async () => {
  const putBack = answerRequests(async () => Response.json([]))
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signer: { ...IDENTITY, via: 'quenrix' },
      voidBoard: { address: '1board' },
      pocketPeek: { sourceId: 'pocket', sats: 9_000 },
      voidPost: new Failure('outcome-unknown', 'No answer.'),
    },
  })
  // One whole visit to the site, from opening to unmounting. On the second visit the field already
  // holds the kept draft, so nothing is typed and the same text is sent.
  const write = async () => {
    const { unmount } = render(<VoidBar siteKey="mint" />)
    fireEvent.click(screen.getByText('Board', { selector: 'footer > button' }))
    const words = screen.getByLabelText<HTMLTextAreaElement>('Write without a name')
    if (!words.value) fireEvent.change(words, { target: { value: 'Bring a lamp' } })
    fireEvent.click(screen.getByLabelText('Send'))
    await screen.findByText('No answer.')
    unmount()
  }
  await write()
  await write()
  const [first, second] = facade.argsOf('wallet.voidPost')
  // Two missing calls would also be equal, so this makes sure that a post was sent at all.
  expect(first).toBeDefined()
  expect(second).toEqual(first)
  putBack()
})
