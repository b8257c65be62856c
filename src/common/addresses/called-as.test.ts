import { expect, test } from 'vitest'
import { setHosts } from '../hosts.ts'
import { calledAs } from './called-as.ts'

test.each([
  ['#8', '8'],
  ['#08', '8'],
  [' 008 ', '8'],
  ['#0', '0'],
  ['# 8', '8'],
  ['#٨', '8'],
  ['$Ann', 'ann'],
  ['ann@ours.example', 'ann'],
  ['08@ours.example', '8'],
  ['ann@A.example', 'ann@a.example'],
  ['$0x8', '0x8'],
  ['$420', '$420'],
  ['$420@ours.example', '$420'],
])('%j is called %j', (typed, name) => {
  setHosts({ mailDomains: ['ours.example'] })
  expect(calledAs(typed)).toBe(name)
})
