// Viv Evizu, a game with a city on each deed. Shows the home of the game, or one city.
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import type { At } from '#common/open-app.ts'
import { useCalledNames } from '#ui/people/use-people.ts'
import { useAt } from '#ui/use-at.ts'
import { useRead } from '#ui/use-read.ts'
import { readDeeds } from './home/deeds.ts'
import { HomeScreen } from './home/home-screen.tsx'
import { CityOpener } from './play/city-opener.tsx'
import type { Leaving } from './play/saving/use-leaving.ts'
import type { SaveResult } from './saves/city-in-play.ts'
import { migrateDeviceCities } from './saves/device/device-cities.ts'

/** What the home screen says about a city that the player has just left. */
export interface LeftStatus {
  text: string
  busy: boolean
}

const TOLD_MS = 6_000

/** `at` is the plot whose city the app was asked to show. */
export default function VivEvizu({ at = null }: { at?: At | null }) {
  useCalledNames()
  const identity = useRead('me', async () => (await window.quenrix.wallet.identityAddress()).address)
  const me = identity.data ?? null
  // Read the deeds again whenever the app is asked to show another plot, because the player may have just bought it.
  const read = useRead(me === null ? null : { me, place: at?.place }, (asked) => readDeeds(asked.me), {
    isEmpty: () => false,
  })
  // Without the player's address, no deeds can be read. So try to read the address again first.
  const deeds = { ...read, again: me === null ? identity.again : read.again }
  /**
   * `run` counts the cities opened in a row, so that each gets a fresh screen, even if the same city is opened again.
   */
  const [opened, setOpened] = useState<{ parcel: string; run: number } | null>(null)
  const [error, setError] = useState('')
  const [status, tellSaved] = useLeftStatus()

  useEffect(() => void migrateDeviceCities(), [])

  const open = (plot: string) => {
    setError('')
    setOpened((before) => ({ parcel: plot, run: (before?.run ?? 0) + 1 }))
  }
  useAt(at, (plot) => {
    if (plot !== opened?.parcel) open(plot)
  })
  const leave = (left: Leaving | null, next: string | null = null) => {
    if (left) void tellSaved(left)
    // The player may have bought land while the city was open.
    deeds.again()
    if (next) open(next)
    else setOpened(null)
  }

  if (opened === null)
    return <HomeScreen me={me} deeds={deeds} error={error} status={status} noIdentity={identity.error} onOpen={open} />
  return (
    <CityOpener
      key={opened.run}
      parcel={opened.parcel}
      me={me}
      // Null while the deeds are being read. The city waits for them: if the network doesn't say who holds the plot,
      // they tell whether the player does.
      deeds={deeds.data ?? (deeds.error || identity.error ? [] : null)}
      onLeave={leave}
      onNotKept={setError}
      onFail={(why) => {
        setError(why)
        setOpened(null)
      }}
    />
  )
}

/** What to say about a city's last save; "" if there was nothing to save. */
function savedLine(name: string, { txid, why, isOvertaken }: SaveResult): string {
  if (txid) return `${name} is saved on chain.`
  if (isOvertaken) return `You have since played ${name} on another device. Open it to carry on from there.`
  return why === null
    ? ''
    : `${name} could not be saved on chain just now. It is kept on this device; open it and save again.`
}

/** Follows the payment and the last save of a city after the player has left it. */
function useLeftStatus() {
  const [status, setStatus] = useState<LeftStatus | null>(null)
  const newest = useRef(0)
  const tell = async ({ name, paying, saved }: Leaving) => {
    if (!saved) return
    const run = ++newest.current
    const show = (next: LeftStatus | null) => {
      if (run === newest.current) setStatus(next)
    }
    if (paying) show({ text: `Your payment for ${name} is on its way…`, busy: true })
    const paid = await paying
    show({ text: `Saving ${name} on chain…`, busy: true })
    const text = [paid?.text, savedLine(name, await saved)].filter(Boolean).join(' ')
    show(text ? { text, busy: false } : null)
    later(TOLD_MS, () => show(null))
  }
  return [status, tell] as const
}
