// The Ads app: books minutes in the network's ad slots, and lists the user's own ads.
import { useState } from 'react'
import { later } from '#common/clock.ts'
import { AppTop, Places } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { BookSlot } from './book-slot.tsx'
import { OwnAds } from './own-ads.tsx'

type Tab = 'book' | 'own'
const SWITCH_MS = 1200

export default function Ads() {
  const [tab, setTab] = useState<Tab>('book')
  return (
    <>
      <AppTop title="Ads" />
      <Places>
        <Tabs small label="What to do" options={{ book: 'Book a slot', own: 'Yours' }} value={tab} onChange={setTab} />
      </Places>
      {tab === 'book' ? <BookSlot onBooked={() => later(SWITCH_MS, () => setTab('own'))} /> : <OwnAds />}
    </>
  )
}
