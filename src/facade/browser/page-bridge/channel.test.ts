/*
 * Runs `openChannel` in a faked page whose title is a form that refers to itself, and checks that
 * a waiting call still goes out after `welcome`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openChannel } from './channel.ts'

afterEach(() => vi.unstubAllGlobals())

test('a page can call the wallet even if a form on it hides the title', async () => {
  const told: object[] = []
  // Some frameworks attach an object to a form, and the object refers back to the form.
  const form: { owner?: object } = {}
  form.owner = form
  const page = { AndroidInterface: { postMessage: (text: string) => told.push(JSON.parse(text).detail) }, top: {} }
  // Otherwise `openChannel` takes the page for a frame and returns no handle.
  page.top = page
  vi.stubGlobal('window', page)
  vi.stubGlobal('self', { origin: 'https://tea.example' })
  vi.stubGlobal('location', { origin: 'https://tea.example' })
  vi.stubGlobal('document', { title: form })
  const { channel, handle } = openChannel(() => {})
  void channel.call('getVersion')
  handle?.welcome('a word', { twetch: false })
  // The call resumes only after `welcome` has returned, so its message comes third, after two of
  // "quenrix.here".
  await vi.waitFor(() => expect(told.at(-1)).toMatchObject({ method: 'getVersion' }))
})
