import { render, screen } from '@testing-library/react'
import { memo, useState } from 'react'
import { expect, test } from 'vitest'
import { readAs, record, text } from '#common/shape.ts'

const ENDLESS = 'ب'.repeat(700)

const Draft = memo(({ children }: { children: string }) => {
  const [draft, setDraft] = useState(children)
  return <textarea value={draft} onChange={({ target }) => setDraft(target.value)} />
})

test('a very long word can break on the screen, but stays exact in data and in text fields', () => {
  const post = readAs(record({ body: text }), { body: ENDLESS })
  expect(post?.body).toBe(ENDLESS)
  render(
    <>
      <p>{ENDLESS}</p>
      <blockquote>
        {['In parts: ', [ENDLESS]]}
        {ENDLESS}
      </blockquote>
      <Draft>{ENDLESS}</Draft>
    </>,
  )
  expect(screen.getByRole('paragraph').textContent?.split('\u200a')).toHaveLength(3)
  expect(screen.getByRole('blockquote').textContent?.split('\u200a')).toHaveLength(5)
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe(ENDLESS)
})
