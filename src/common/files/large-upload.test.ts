/*
 * Gives sendLarge the same text as a string and as bytes, and checks the Blob that reaches a fake
 * XMLHttpRequest.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { utf8 } from '../bytes.ts'
import { sendLarge } from './large-upload.ts'

const TEXT = 'é🙂'.repeat(100_000)

// Blob puts its type in lower case, so the "UTF-8" set by sendLarge is read back as "utf-8".
test.each([
  { kind: 'text', body: TEXT, type: 'text/plain;charset=utf-8' },
  { kind: 'bytes', body: utf8(TEXT), type: '' },
])('megabytes of $kind are uploaded as a Blob, so that the page goes on moving', async ({ body, type }) => {
  const sent: Blob[] = []
  class Upload {
    upload = {}
    status = 200
    onload = () => {}
    onloadend = () => {}
    open = () => {}
    getAllResponseHeaders = () => ''
    send(given: Blob) {
      sent.push(given)
      this.onload()
      this.onloadend()
    }
  }
  // sendLarge falls back to fetch when this global does not exist.
  vi.stubGlobal('XMLHttpRequest', Upload)
  onTestFinished(() => void vi.unstubAllGlobals())

  await sendLarge('https://reader.example', { method: 'POST', body })
  expect(sent[0]?.type).toBe(type)
  expect(await sent[0]?.text()).toBe(TEXT)
})
