import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { Field } from './field.tsx'

function Days() {
  const [days, setDays] = useState('')
  return <Field label="Days" inputMode="numeric" hint={`${days} days`} value={days} onChange={setDays} />
}

test('a field understands Arabic digits, but does not change them under the cursor and the keyboard', () => {
  render(<Days />)
  const field = screen.getByLabelText<HTMLInputElement>('Days')
  fireEvent.change(field, { target: { value: '١٤' } })
  screen.getByText('14 days')
  expect(field.value).toBe('١٤')
})

test('a password that is drawn as dots cannot be cut or dragged out, because only the dots would arrive', () => {
  render(<Field label="Extra password" type="password" />)
  const field = screen.getByLabelText('Extra password')
  const takeOut = () => [fireEvent.cut(field), fireEvent.dragStart(field)]
  expect(takeOut()).toEqual([false, false])
  fireEvent.click(screen.getByRole('button', { name: 'Show extra password' }))
  expect(takeOut()).toEqual([true, true])
})
