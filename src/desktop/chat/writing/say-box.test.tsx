import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { newDraft } from '#ui/controls/draft.ts'
import { SayBox } from './say-box.tsx'

test('a message that is sent late leaves the field, and a picture that was picked since then stays', async () => {
  const draft = newDraft()
  let arrive = () => {}
  const onSend = () =>
    new Promise<void>((resolve) => {
      arrive = resolve
    })
  const texts = { label: 'Message Mira', help: '', along: '' }
  render(<SayBox draft={draft} {...texts} onSend={onSend} onMemes={() => {}} picking={false} onPicking={() => {}} />)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'on my way' } })
  fireEvent.click(screen.getByRole('button', { name: 'Send' }))
  const meme = { ref: `b://${'ab'.repeat(32)}`, title: 'a fox', src: null }
  act(() => draft.change({ meme }))
  await act(async () => arrive())
  expect(draft.now()).toMatchObject({ text: '', meme })
})
