/*
 * Types into a rendered `Search` and checks which texts its `onChange` passes on. One test keeps
 * the value empty and compares the calls. The other uses a parent that holds the text in state,
 * since there the result depends on what the field still shows from letter to letter.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { Search } from './search.tsx'

test('a recovery phrase that is typed or pasted into a search goes nowhere, but long sentences are searched for', () => {
  const onChange = vi.fn()
  render(<Search label="Search the market" value="" onChange={onChange} />)
  const field = screen.getByRole('searchbox')
  // Twelve or thirteen words each, as long as a whole phrase below, so length alone can't decide.
  const sentences = [
    'a blue bowl with white dots that holds a litre, for my soup',
    'what does the blue light near the charging port mean when flashing',
    'saya mencari rumah dengan taman yang besar dekat pantai untuk anak kami',
  ]
  const phrases = [
    `${'abandon '.repeat(11)}about`,
    // Two words are misspelt.
    'legal winer thank year wave sausage worth usefull legal winner thank yellow',
    '(1) LEGAL; (2) WİNNER; (3) thank; (4) year; (5) wave; (6) sausage; (7) worth; (8) useful; (9) legal; (10) wınner',
    // Typed so far.
    'legal winner thank year wave sausage worth useful',
  ]
  for (const value of [...phrases, ...sentences]) fireEvent.change(field, { target: { value } })
  // A withheld phrase still calls `onChange`, with an empty text.
  expect(onChange.mock.calls.flat()).toEqual([...phrases.map(() => ''), ...sentences])
})

function Market({ asked }: { asked: string[] }) {
  const [text, setText] = useState('')
  asked.push(text)
  return <Search label="Search the market" value={text} onChange={setText} />
}

test('while a recovery phrase is typed, its last words are not searched for', () => {
  const asked: string[] = []
  render(<Market asked={asked} />)
  const field = screen.getByRole<HTMLInputElement>('searchbox')
  // Each letter is added to what the field shows. If the field were emptied after the eighth word,
  // "marble" would begin a new, short text.
  for (const letter of 'legal winner thank year wave sausage worth useful marble velvet ocean yellow')
    fireEvent.change(field, { target: { value: field.value + letter } })
  expect(asked.filter((text) => /marble|velvet|ocean|yellow/.test(text))).toEqual([])
  fireEvent.click(screen.getByRole('button', { name: 'Clear' }))
  expect(field.value).toBe('')
})
