// @vitest-environment happy-dom
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { changeLayout, forgetHome } from '../home/home.ts'
import { useAppList } from './app-list.ts'

afterEach(() => {
  cleanup()
  forgetHome()
  localStorage.clear()
})

test("an app in a folder of the home is read, even if the network's list leaves it out", async () => {
  const txid = 'a'.repeat(64)
  const listing = { txid, name: 'Tea house', url: 'https://a.invalid', tags: [], wallets: [], host: 'a.invalid' }
  const stop = answerRequests(async (url) =>
    url.endsWith(`/api/app/${txid}`) ? Response.json(listing) : Response.json({ apps: [] }),
  )
  const folder = { id: 'folder:mine', name: 'Mine', apps: [`app:${txid}`] }
  changeLayout(() => ({ shown: [folder.id], folders: [folder] }))
  const { result } = renderHook(() => useAppList(false))
  await waitFor(() => expect(result.current.map(({ name }) => name)).toContain('Tea house'))
  stop()
})
