// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { installTod, listInstalledTods } from '#people/sites/tods.ts'
import { useInstalled } from './installed.ts'

let stop = () => {}
afterEach(() => {
  stop()
  localStorage.clear()
})

test('only the small apps that were withdrawn are removed, even if a name is not in Latin letters', async () => {
  const install = (name: string, title: string) => installTod({ name, title, glyph: '◈', about: '', page: '<p>' }, null)
  install('cha', '茶の時計')
  install('tea-timer', 'Tea timer')
  install('old', 'Old Clock')
  stop = answerRequests(async () => Response.json({ retired: ['時計', 'old-clock!'] }))
  const { result } = renderHook(() => useInstalled())
  await waitFor(() => expect(result.current).toHaveLength(2))
  expect(listInstalledTods().map(({ name }) => name)).not.toContain('old')
})
