import { expect, test } from 'vitest'
import { isPublicAddress, isPublicHost } from './public-host.ts'

test.each([
  ['example.com', true],
  ['mail.example.com:8443', true],
  ['localhost', false],
  ['router', false],
  ['nas.local', false],
  ['box.home.arpa', false],
  ['192.168.1.1', false],
  ['10.0.0.1:443', false],
  ['[::1]', false],
  ['2130706433', false],
  ['0x7f.1', false],
  ['example.com/path', false],
  ['', false],
])('"%s" is a public host: %s', (host, answer) => expect(isPublicHost(host)).toBe(answer))

test.each([
  ['https://example.com/pay/{alias}', true],
  ['http://example.com/', false],
  ['https://example.com@192.168.1.1/', false],
  ['https://user:word@example.com/', false],
  ['https://127.1/', false],
  ['file:///etc/passwd', false],
  ['nowhere', false],
])('%s may be asked: %s', (address, answer) => expect(isPublicAddress(address)).toBe(answer))
