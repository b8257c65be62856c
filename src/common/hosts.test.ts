/*
 * Loads hosts.ts with stubbed build settings and compares the addresses that come out.
 */
import { expect, onTestFinished, test, vi } from 'vitest'

test('the addresses in the settings of a build may end in a slash or not', async () => {
  onTestFinished(() => void vi.unstubAllEnvs())
  vi.stubEnv('VITE_READER', 'https://reader.example/')
  vi.stubEnv('VITE_PRODUCT_SITE', 'https://wallet.example')
  vi.stubEnv('VITE_CONTENT_HOSTS', 'https://a.example/ https://b.example')
  // hosts.ts reads its settings once, while it loads, so the import below needs a fresh copy.
  vi.resetModules()
  const { hosts } = await import('./hosts.ts')
  expect(hosts).toMatchObject({
    reader: 'https://reader.example',
    productSite: 'https://wallet.example/',
    content: ['https://a.example', 'https://b.example'],
  })
})
