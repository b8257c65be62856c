import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import type { ChatRoom } from '#common/types/chat.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { roomInSight } from '../chat.ts'
import { useRoom } from './use-room.ts'

let restore = () => {}
afterEach(() => restore())

test('what is said between the first reading and the live stream shows', async () => {
  fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: async (record) => ({ ...record, pub: IDENTITY.pub, sig: 's' }),
      varnokKept: '',
    },
  })
  const answers: ((messages: object[]) => void)[] = []
  restore = useRequest(async (url) => {
    if (!url.includes('/messages')) return Response.json({ token: 't', addr: IDENTITY.address })
    return new Promise((resolve) => answers.push((messages) => resolve(Response.json({ messages }))))
  })
  const place = { room: 'dm:a:b', kind: 'dm', otherPub: null } as ChatRoom
  const { result, unmount } = renderHook(() => useRoom(place, IDENTITY.address))
  await waitFor(() => expect(answers).toHaveLength(1))
  act(() => roomInSight()?.connected())
  await waitFor(() => expect(answers).toHaveLength(2))
  await act(async () => answers[0]?.([]))
  await act(async () => answers[1]?.([{ id: 1, room: place.room, body: 'bring an umbrella' }]))
  await waitFor(() => expect(result.current.lines?.map(({ words }) => words)).toEqual(['bring an umbrella']))
  unmount()
})
