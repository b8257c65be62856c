// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "enableIframePageLoading": true } }
import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { ArtThumb } from './art-thumb.tsx'
import { LiveHtmlCard } from './live-html-card.tsx'

afterEach(cleanup)

const nothing = { url: null, contentType: null, hops: 0, kind: 'unknown' } as const

test('if a picture fails at all its addresses, the wallet is asked once, and a press tries them again', async () => {
  const facade = fakeFacade({ assets: { resolveImage: nothing } })
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(readonly tell: (seen: { isIntersecting: boolean }[]) => void) {}
      observe = () => this.tell([{ isIntersecting: true }])
      disconnect() {}
    },
  )
  const asked: string[] = []
  const restore = useRequest(async (url) => {
    asked.push(url)
    return new Response('', { status: 404 })
  })
  render(<ArtThumb urls={['a:1', 'a:2']} reference="x_0" contentType="image/png" alt="Owl" />)
  for (const url of ['a:1', 'a:2']) {
    await waitFor(() => expect(asked.at(-1)).toBe(url))
    await waitFor(() => expect(screen.getByAltText('Owl').getAttribute('src')).not.toBeNull())
    screen.getByAltText('Owl').dispatchEvent(new Event('error'))
  }
  const again = await screen.findByRole('button', { name: 'image unavailable · try again' })
  expect(facade.argsOf('assets.resolveImage')).toEqual([['x_0']])
  again.click()
  await waitFor(() => expect(asked).toEqual(['a:1', 'a:2', 'a:1']))
  restore()
})

test('a piece without a picture is called "a text", or unavailable if the wallet gets no answer', async () => {
  const text = <ArtThumb urls={[]} reference="x_0" contentType="text/plain" alt="Poem" />
  fakeFacade({ assets: { resolveImage: nothing } })
  render(text)
  await screen.findByText('a text')
  cleanup()
  fakeFacade({ assets: { resolveImage: new Error('no answer') } })
  render(text)
  await screen.findByRole('button', { name: 'image unavailable · try again' })
})

test('a small picture of a 3D model does not load the model', async () => {
  fakeFacade({ assets: { resolveImage: { ...nothing, url: 'a:model', kind: 'model' } } })
  render(<ArtThumb urls={[]} reference="x_0" contentType="model/gltf-binary" alt="Stone" />)
  await screen.findByText('a 3D model')
  expect(screen.queryByAltText('Stone')).toBeNull()
})

test("a stranger's page is shown as a picture, and only runs, in a sandbox, when the user asks for it on its card", async () => {
  fakeFacade({ assets: { resolveImage: nothing } })
  render(<ArtThumb urls={['about:blank']} reference="x_0" contentType="text/html" alt="Page" />)
  // The page must not be shown in a frame: its maker could then see who looks at it.
  expect((await screen.findByAltText('Page')).tagName).toBe('IMG')
  expect(document.querySelector('iframe')).toBeNull()
  cleanup()
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(told: (entries: object[]) => void) {
        queueMicrotask(() => told([{ contentRect: { width: 400, height: 500 } }]))
      }
      observe() {}
      disconnect() {}
    },
  )
  render(<LiveHtmlCard url="about:blank" name="Page" />)
  await screen.findByAltText('Page')
  expect(document.querySelector('iframe')).toBeNull()
  screen.getByRole('button', { name: '▶ Run the page' }).click()
  await waitFor(() => expect(screen.getByTitle('Page').getAttribute('sandbox')).toBe('allow-scripts'))
})
