import { EncryptedMessage, PrivateKey, SymmetricKey } from '@bsv/sdk'
import { expect, test, vi } from 'vitest'
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { useRequest } from '#common/request.ts'
import { newSealKey, sealForApps, sealingApps } from './playlists.ts'

test('each chosen app opens the playlist with its own key', async () => {
  const apps = Array.from({ length: 9 }, (_, i) => ({ ...newSealKey(), app: `app ${i}` }))
  const shouted = { pub: newSealKey().pub.toUpperCase() }
  const { data, to } = await sealForApps({ songs: ['Grüße'] }, [shouted, ...apps])
  expect(to.map(({ app }) => app)).toEqual(apps.slice(0, 8).map(({ app }) => app))
  for (const [i, envelope] of to.entries()) {
    const own = PrivateKey.fromWif(apps[i]?.wif ?? '')
    const key = EncryptedMessage.decrypt([...fromBase64(envelope.key)], own)
    const text = new SymmetricKey(key).decrypt([...fromBase64(data)])
    expect(JSON.parse(fromUtf8(Uint8Array.from(text as number[])))).toEqual({ songs: ['Grüße'] })
  }
  await expect(sealForApps({}, [shouted])).rejects.toThrow('Pick an app to seal it for.')
})

test('the apps that can read playlists are asked for once a minute', async () => {
  vi.useFakeTimers()
  const { pub } = newSealKey()
  const answer = vi.fn(async () => Response.json({ apps: [{ name: 'A', seal: pub }, { name: 'B' }, null] }))
  const restore = useRequest(answer)
  expect(await sealingApps()).toEqual([{ name: 'A', seal: pub }])
  vi.advanceTimersByTime(59_000)
  await sealingApps()
  expect(answer).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(2_000)
  answer.mockResolvedValueOnce(new Response('', { status: 404 }))
  await expect(sealingApps()).rejects.toThrow('the network answered 404')
  restore()
  vi.useRealTimers()
})
