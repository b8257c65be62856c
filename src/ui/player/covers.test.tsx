/*
 * Plays a song whose cover request is answered with a 404, then checks both places that could show
 * the cover. The media session must end up with the empty `data:,` address as artwork, and the
 * rendered stage must not contain the cover's own address.
 */
import { act, render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { playItem } from './player.ts'
import { StageArt } from './stage-art.tsx'

test("neither the player nor the phone shows a song's cover before it was checked", async () => {
  class Metadata {
    artwork: readonly { src: string }[] = []
  }
  vi.stubGlobal('MediaMetadata', Metadata)
  const session = { metadata: null as Metadata | null, setActionHandler: () => {}, setPositionState: () => {} }
  Object.defineProperty(navigator, 'mediaSession', { configurable: true, value: session })
  const stop = answerRequests(async () => new Response(null, { status: 404 }))
  const cover = 'https://stranger.example/cover.svg'
  const { container } = render(<StageArt />)
  await act(async () => playItem({ key: 'a', kind: 'audio', name: 'Tea', urls: ['data:,'], cover: [cover] }))
  // The artwork is set only once a promise has settled, so the test waits for it before it looks
  // at the HTML.
  await vi.waitFor(() => expect(session.metadata?.artwork).toEqual([{ src: 'data:,' }]))
  expect(container.innerHTML).not.toContain(cover)
  stop()
  Reflect.deleteProperty(navigator, 'mediaSession')
})
