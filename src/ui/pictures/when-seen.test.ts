// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { whenSeen } from './when-seen.ts'

afterEach(() => vi.unstubAllGlobals())

test('pictures in sight are drawn one by one, even after one that fails, but not if they are gone by then', async () => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(readonly tell: (seen: { isIntersecting: boolean }[]) => void) {}
      observe = ({ id }: Element) => queueMicrotask(() => this.tell([{ isIntersecting: id !== 'far' }]))
      disconnect() {}
    },
  )
  const failed = vi.spyOn(console, 'error').mockImplementation(() => {})
  const told: string[] = []
  const show = (id: string) =>
    whenSeen(Object.assign(document.createElement('canvas'), { id }), () => {
      if (id === 'broken') throw new Error('No picture.')
      told.push(id)
      return () => told.push(`${id} ends`)
    })
  const [first, , , gone] = ['first', 'broken', 'far', 'gone', 'last'].map(show)
  await Promise.resolve()
  gone?.()
  expect(told).toEqual([])
  await vi.waitFor(() => expect(told).toEqual(['first', 'last']))
  expect(failed).toHaveBeenCalledOnce()
  first?.()
  expect(told).toEqual(['first', 'last', 'first ends'])
})
