import { afterEach, expect, test } from 'vitest'
import { hosts, setHosts } from '../hosts.ts'
import { isPaymail, splitPaymail } from './paymail-address.ts'

const { mailDomains } = hosts
afterEach(() => setHosts({ mailDomains }))

test.each([
  ['ann@example.com', true],
  [' $Ann.B+c@Pay.Example.com ', true],
  ['ann@own.example', false],
  ['ann@fourth.example', true],
  ['ann@ann.vyk', false],
  ['ann@wall.void', false],
  ['ann@localhost', false],
  ['ann@1.2.3.4', false],
  ['ann', false],
  [`${'a'.repeat(65)}@example.com`, false],
])('"%s" is an outside paymail: %s', (text, answer) => {
  setHosts({ mailDomains: ['own.example', 'second.example', 'third.example', 'fourth.example'] })
  expect(isPaymail(text)).toBe(answer)
})

test('a paymail is read in lower case, without its sign', () =>
  expect(splitPaymail(' $Ann@Example.com')).toEqual({
    alias: 'ann',
    domain: 'example.com',
    paymail: 'ann@example.com',
  }))
