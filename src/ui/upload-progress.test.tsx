// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { request } from '#common/request.ts'
import { UploadProgress } from './upload-progress.tsx'

const LARGE = 'x'.repeat(600_000)

/** Stands in for a browser's request. The test decides how far it gets. */
class SlowRequest {
  static last: SlowRequest
  upload: { onprogress?: (event: { loaded: number; total: number }) => void } = {}
  onload = () => {}
  onloadend = () => {}
  status = 201
  statusText = 'Created'
  response = new TextEncoder().encode('{"txid":"ab"}')
  isAborted = false
  headers: string[] = []
  constructor() {
    SlowRequest.last = this
  }
  open() {}
  send() {}
  setRequestHeader(...header: string[]) {
    this.headers.push(header.join(': '))
  }
  getAllResponseHeaders = () => 'content-type: application/json\r\nretry-after: 3\r\n'
  abort() {
    this.isAborted = true
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('XMLHttpRequest', SlowRequest)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a large upload shows how much was sent, and is answered like any other request', async () => {
  render(<UploadProgress before="Signing" />)
  const answer = request('https://miner.example/', { method: 'POST', headers: { 'X-A': '1' }, body: LARGE })
  await act(async () => void (await vi.advanceTimersByTimeAsync(65_000)))
  act(() => SlowRequest.last.upload.onprogress?.({ loaded: 425, total: 1_000 }))
  expect(screen.getByRole('progressbar').getAttribute('aria-valuenow')).toBe('42')
  expect(screen.getByText('42 % has gone up · 1:05')).toBeTruthy()
  await act(async () => SlowRequest.last.onload())
  const { status, headers, ok } = await answer
  expect([status, ok, headers.get('retry-after'), SlowRequest.last.headers]).toEqual([201, true, '3', ['X-A: 1']])
  expect(await (await answer).json()).toEqual({ txid: 'ab' })
  expect(screen.getByText('Signing')).toBeTruthy()
})

test('a large upload ends when the user stops it', async () => {
  const limit = new AbortController()
  const answer = request('https://miner.example/', { method: 'POST', body: LARGE, signal: limit.signal })
  await vi.advanceTimersByTimeAsync(1_000)
  limit.abort(new DOMException('The upload was stopped.', 'AbortError'))
  await expect(answer).rejects.toThrow('The upload was stopped.')
  expect(SlowRequest.last.isAborted).toBe(true)
})

test('an upload that the phone itself sends only shows how long it has taken', async () => {
  let end = (_: Response) => {}
  const bridge = () =>
    new Promise<Response>((resolve) => {
      end = resolve
    })
  vi.stubGlobal('fetch', Object.assign(bridge, { __quenrixBytes: true }))
  render(<UploadProgress />)
  const answer = request('https://miner.example/', { method: 'POST', body: LARGE })
  await act(async () => void (await vi.advanceTimersByTimeAsync(9_000)))
  expect(screen.getByText("On its way for 0:09. This device can't tell how much has gone.")).toBeTruthy()
  await act(async () => end(new Response()))
  expect((await answer).ok).toBe(true)
  expect(screen.queryByText(/On its way/)).toBeNull()
})
