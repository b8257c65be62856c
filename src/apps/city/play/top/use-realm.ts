// Who runs a city, and which nation the city belongs to.
import { useEffect, useEffectEvent, useRef } from 'react'
import { listen } from '#common/events.ts'
import { officeOf } from '#games/nations/head.ts'
import { fetchRealm, type RealmView } from '#games/nations/realm.ts'
import { calledAt } from '#people/called-at.ts'
import { useRead } from '#ui/use-read.ts'
import type { LeaderInfo } from '../../leader/leader.tsx'

/** What to call a player: "#203 Lena", "#203", "Lena" or "1Lena5…", depending on what is known. */
export function leaderName({ number, name, addr }: Pick<RealmView, 'number' | 'name' | 'addr'>): string {
  // Only null means no number, so 0 would still show as "#0"; an empty name counts as none, so 203
  // with '' gives "#203".
  if (number !== null) return name ? `#${number} ${name}` : `#${number}`
  return name || calledAt(addr) || `${addr.slice(0, 6)}…`
}

const leaderOf = (realm: RealmView): LeaderInfo => ({
  picture: realm.picture,
  who: leaderName(realm),
  title: officeOf(realm.head),
  nation: realm.nation?.name ?? null,
  head: realm.head,
})

export function useRealm(holder: string | null) {
  // A ref, since flipping it must not draw anything by itself; the read looks it up at the moment
  // it runs.
  const isNews = useRef(false)
  const { data, again } = useRead(holder, (address) => fetchRealm(address, isNews.current), { isEmpty: () => false })
  const readAnew = useEffectEvent(() => {
    // Set before `again()`, so that the read it sets off already passes true. Nothing sets it
    // back, so later reads pass true too, also for another holder.
    isNews.current = true
    again()
  })
  useEffect(() => listen('vivevizu:nations', readAnew), [])
  return { nation: data?.nation ?? null, leader: data ? leaderOf(data) : null }
}
