import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { leaveKeysToInputMethod } from './input-method.ts'

test('Enter and Escape reach a field only when no input method has taken them', () => {
  leaveKeysToInputMethod()
  const heard = vi.fn()
  render(<input onKeyDown={({ key }) => heard(key)} />)
  const field = screen.getByRole('textbox')
  for (const key of ['Enter', 'Escape']) {
    fireEvent.keyDown(field, { key, keyCode: 229 })
    expect(heard).not.toHaveBeenCalled()
    // A phone's keyboard may send its own Enter before the word that is being typed has ended.
    fireEvent.keyDown(field, { key, keyCode: 13, isComposing: true })
    expect(heard).toHaveBeenCalledWith(key)
    heard.mockClear()
  }
})
