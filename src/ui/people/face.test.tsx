// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { Face } from './face.tsx'

const ADDRESS = '1BvBMSEYstWetqTFn5Au4m4GFg7xJaNVN2'

test('somebody without a name has the same face everywhere, whatever a screen calls them', () => {
  const faceOf = (name: string) => render(<Face pic={null} name={name} who={ADDRESS} />).container.innerHTML
  const nameless = faceOf('')
  for (const name of [
    'You',
    'someone',
    'Someone on Quenrix',
    'Anonymous',
    '1BvBMS…NVN2',
    ADDRESS,
    `${ADDRESS}@home.example`,
  ])
    expect(faceOf(name)).toBe(nameless)
  expect(faceOf('1up')).not.toBe(nameless)
})
