// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { hosts } from '#common/hosts.ts'

// Stubs the path and origin of the page, then compares the base address that the reader module
// settles on.
test.each([
  ['from the wallet’s folder', '/sumaris.html', 'null', hosts.reader],
  ['from a server that leaves out ".html"', '/sumaris', 'null', hosts.reader],
  ['by the reader itself', '/sumaris', 'https://reader.example', ''],
])('a map that is served %s asks the reader', async (_, pathname, origin, base) => {
  onTestFinished(() => void vi.unstubAllGlobals())
  vi.stubGlobal('location', { pathname })
  vi.stubGlobal('origin', origin)
  // Makes the import below load a new copy, so nothing remembered from an earlier row affects this
  // one.
  vi.resetModules()
  const { findReader, readerBase } = await import('./reader.ts')
  await findReader()
  expect(readerBase()).toBe(base)
})
