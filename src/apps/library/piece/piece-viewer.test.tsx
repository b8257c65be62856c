/*
 * Checks the "Play next" button against a real player queue of three songs, with pieces that are
 * in the queue and one that is not.
 */
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { playList, stopAndClear } from '#ui/player/player.ts'
import { type LibraryItem, toPlayerItem } from '../data/items.ts'
import { PieceViewer } from './piece-viewer.tsx'

// The player's queue lives outside the components, so unmounting alone would leave it filled for
// the next test.
afterEach(() => {
  cleanup()
  stopAndClear()
})

test('"Play next" can only be pressed for a piece that is not queued yet', () => {
  const song = (key: string): LibraryItem => ({
    key,
    origin: key,
    folder: 'audio',
    name: key,
    contentType: 'audio/mpeg',
    size: null,
    tags: [],
    collection: null,
    fields: null,
    cover: null,
    urls: () => [`https://example.com/${key}`],
  })
  playList(['a', 'b', 'c'].map((key) => toPlayerItem(song(key))))
  // Draws one piece at a time and removes it again, because getByRole fails when it finds two
  // matching buttons.
  const isOff = (key: string) => {
    render(<PieceViewer item={song(key)} />)
    const { disabled } = screen.getByRole<HTMLButtonElement>('button', { name: /Play next/ })
    cleanup()
    return disabled
  }
  // The first and the last queued songs are both off. Only d, which is not in the queue, can be
  // added.
  expect(['a', 'c', 'd'].map(isOff)).toEqual([true, true, false])
})
