// The chat's box with people who talk.
import { useEffect, useState } from 'react'
import { unixNow } from '#common/clock.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { useIsPhone } from '../windows/room.ts'
import ChatBox from './box/box.tsx'
import { addLines, changeChat } from './chat.ts'
import type { Line } from './lines/line.ts'

const said = (id: number, who: string, minutes: number, words: string, more: Partial<Line> = {}): Line => ({
  ...{ id, mid: '', from: `1${who}`, who, pic: null, ts: unixNow() - minutes * 60, words, pics: [], own: false },
  ...{ reactions: {}, ...more },
})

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
    setReady(true)
  }, [])
  return (
    <main style={{ position: 'fixed', inset: 0 }}>
      <h1 style={{ padding: 'var(--space-3)' }}>Quenrix</h1>
      {ready && <ChatBox phone={phone} onFull={() => {}} />}
    </main>
  )
}
