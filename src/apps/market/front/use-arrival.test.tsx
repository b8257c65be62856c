// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { News } from '#ui/use-work.ts'
import { useArrival } from './use-arrival.ts'

test('the arrival of a listing is announced, but does not replace an error about something else', () => {
  let news: News | null = { tone: 'bad', text: 'Name its price.' }
  // The listing is already in the list and no reading is under way, so the first look finds it and
  // no timer starts.
  const listings = { read: { reading: false, data: { listings: [{ txid: 'a' }] }, again() {} } }
  const { result } = renderHook(() =>
    useArrival(listings as never, (next) => {
      // The hook passes a function when it has good news, because it must see the last news first.
      news = typeof next === 'function' ? next(news) : next
    }),
  )
  const arrive = () => act(() => result.current({ txid: 'a', comes: true, tries: 3, done: 'Listed.' }))
  arrive()
  expect(news.text).toBe('Name its price.')
  // With no error standing, the same arrival is announced.
  news = null
  arrive()
  expect(news).toEqual({ tone: 'good', text: 'Listed.' })
})
