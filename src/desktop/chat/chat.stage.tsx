// Shows the chat's box with a few messages.
import { useEffect, useState } from 'react'
import { unixNow } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { CHAT_WALLET, IDENTITY, sealOf } from '../../../test/samples.ts'
import { useIsPhone } from '../windows/room.ts'
import ChatBox from './box/box.tsx'
import { addLines, changeChat } from './chat.ts'
import type { Line } from './lines/line.ts'

/**
 * Builds a line said `minutes` ago, with the name after a 1 as the address, so Juno gets `1Juno`.
 * `more` is spread last and can override the rest, as the anonymous line does with `from: null`.
 */
const said = (id: number, who: string, minutes: number, words: string, more: Partial<Line> = {}): Line => ({
  id,
  mid: '',
  from: `1${who}`,
  who,
  pic: null,
  ts: unixNow() - minutes * 60,
  words,
  pics: [],
  own: false,
  reactions: {},
  ...more,
})

/**
 * The oldest comes first, as the chat's state expects: the ids rise from 1 to 6 while the minutes
 * fall from 32 to 2. `GroupChat` gets its messages from the first four.
 */
const LINES: Line[] = [
  said(1, 'Juno', 32, 'New record on the north slope, district 12. I am not saying it was graceful.'),
  said(2, 'Kofi', 28, 'Morning market is open again in Velmora. Who left a ladder on parcel 88?', {
    reactions: { '😂': ['1Wren', '1Juno'], '🦊': [IDENTITY.address] },
  }),
  said(3, 'Rafi', 26, 'not mine. busy.'),
  said(4, 'Rafi', 25, 'ask Hugo'),
  said(5, 'Anonymous', 7, 'it is never awake for me', { from: null }),
  said(6, 'you', 2, 'On my way, bringing tea.', { from: IDENTITY.address, own: true }),
]

export function GeneralChat() {
  const phone = useIsPhone()
  const [ready, setReady] = useState(false)
  useEffect(() => {
    fakeFacade({ wallet: { identityAddress: IDENTITY, signer: { ...IDENTITY, via: 'quenrix' } } })
    changeChat({ me: IDENTITY.address, knowsMe: true, isRead: true, open: true, hasSite: true })
    addLines(LINES)
    // The box is mounted only after the state is filled, so its first render already knows the
    // user and has the lines.
    setReady(true)
  }, [])
  return (
    <main style={{ position: 'fixed', inset: 0 }}>
      <h1 style={{ padding: 'var(--space-3)' }}>Quenrix</h1>
      {ready && <ChatBox phone={phone} onFull={() => {}} />}
    </main>
  )
}

const GROUP = 'b:RIDGE'

/**
 * The first matching part of the path decides, so the order counts: `/varnok/keys/missing` also
 * contains `/varnok/keys/` and must be tested before it. A path that matches nothing gets the
 * object at the end.
 */
function answerOfNetwork(path: string): object {
  if (path.includes('/varnok/keys/missing')) return { epoch: 0, missing: [] }
  if (path.includes('/varnok/keys/')) return { keys: [{ epoch: 1, box: btoa('1'.repeat(32)), from_pub: IDENTITY.pub }] }
  if (path.includes('/messages'))
    return {
      messages: LINES.slice(0, 4).map(({ id, from, who, ts, words }) => ({
        id,
        from,
        name: who,
        ts,
        body: words,
        room: GROUP,
      })),
    }
  if (path.includes('/chat/rooms'))
    return {
      me: IDENTITY.address,
      rooms: [
        {
          room: GROUP,
          kind: 'board',
          slug: 'RIDGE',
          name: 'Ridge walkers',
          group: true,
          private: true,
          mine: true,
          sealed: true,
        },
      ],
    }
  return { token: 't', addr: IDENTITY.address, members: [IDENTITY.address] }
}

export function GroupChat() {
  const phone = useIsPhone()
  const [ready, setReady] = useState(false)
  useEffect(() => {
    localStorage.clear()
    fakeFacade({
      wallet: {
        ...CHAT_WALLET,
        signer: { ...IDENTITY, via: 'quenrix' },
        varnokKept: sealOf(() => IDENTITY.address),
        // Hands the box back as it came, so the key from `answerOfNetwork` needs no real
        // encryption.
        dmUnlock: (box) => box,
      },
    })
    const stop = answerRequests(async (url) => Response.json(answerOfNetwork(decodeURIComponent(url))))
    // `Chats` looks up a wanted room once `me` is set, so this page opens in the group instead of
    // the list. The made-up answers must be in place before that lookup starts.
    changeChat({ me: IDENTITY.address, knowsMe: true, isRead: true, open: true, tab: 'chats', wanted: GROUP })
    setReady(true)
    return stop
  }, [])
  return (
    <main style={{ position: 'fixed', inset: 0 }}>
      <h1 style={{ padding: 'var(--space-3)' }}>Quenrix</h1>
      {ready && <ChatBox phone={phone} onFull={() => {}} />}
    </main>
  )
}
