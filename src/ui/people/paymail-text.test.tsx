import { render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { PaymailText } from './paymail-text.tsx'

test.each([
  ['ann@home.example', 'ann@home.example'],
  ['ann@home.example@evil.example', 'ann@home.example@evil.example'],
  ['1BvBMSEYstWetqTFn5Au4m4GFg7xJaNVN2@home.example', '1BvBMS…NVN2@home.example'],
  ['$ann', '$ann'],
])('the paymail %s is shown as %s', (paymail, shown) => {
  expect(render(<PaymailText paymail={paymail} />).container.textContent).toBe(shown)
})
