import { act, render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import { newOwnMarks } from './own-marks.ts'

const liked = newOwnMarks<string>()
const Post = ({ txid }: { txid: string }) => liked.useMark(txid) ?? '-'

test('a like is shown wherever its post is, until the user switches to another identity', () => {
  const { container } = render(
    <>
      <Post txid="a" />
      <Post txid="b" />
      <Post txid="a" />
    </>,
  )
  act(() => liked.set('a', 'liked '))
  expect(container.textContent).toBe('liked -liked ')
  act(() => announce('quenrix:signer'))
  expect(container.textContent).toBe('---')
})
