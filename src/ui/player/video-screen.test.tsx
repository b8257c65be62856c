/*
 * Checks that pressing the full screen button falls back to the video's webkit call.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { playItem, stopAndClear } from './player.ts'
import { VideoScreen } from './video-screen.tsx'

test('"Full screen" also works on an iPhone, which needs a call of its own', async () => {
  const { container } = render(<VideoScreen />)
  await act(async () => playItem({ key: 'a', kind: 'video', name: 'Tea', urls: ['data:,'] }))
  const video = container.querySelector('video')
  const webkitEnterFullscreen = vi.fn()
  // `fillScreen` tries `requestFullscreen` first, so this stub is reached only because the test's
  // video element has no such method.
  if (video) Object.assign(video, { webkitEnterFullscreen })
  fireEvent.click(screen.getByLabelText('Full screen'))
  expect(webkitEnterFullscreen).toHaveBeenCalledOnce()
  act(stopAndClear)
})
