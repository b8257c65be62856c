// Viv Evizu: a city on each deed. The home of the game, or one city.
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { useRead } from '#ui/use-read.ts'
import { readDeeds } from './home/deeds.ts'
import { HomeScreen } from './home/home-screen.tsx'
import { CityOpener } from './play/city-opener.tsx'
import type { Leaving } from './play/use-leaving.ts'
import { migrateDeviceCities } from './saves/device/device-cities.ts'

/** What is told at home of the city that was left last. */
export interface LeftStatus {
  text: string
  busy: boolean
}

const TOLD_MS = 6_000

export default function VivEvizu() {
  const identity = useRead('me', async () => (await window.quenrix.wallet.identityAddress()).address)
  const me = identity.data ?? null
  const deeds = useRead(me, readDeeds, { isEmpty: () => false })
  const [parcel, setParcel] = useState<string | null>(null)
  const [error, setError] = useState('')
  const [status, tellSaved] = useLeftStatus()

  useEffect(() => void migrateDeviceCities(), [])

  const open = (plot: string) => {
    setError('')
    setParcel(plot)
  }
  const leave = (left: Leaving | null, next: string | null = null) => {
    if (left) tellSaved(left)
    // Land may have been claimed meanwhile.
    deeds.again()
    if (next) open(next)
    else setParcel(null)
  }

  if (parcel === null)
    return <HomeScreen me={me} deeds={deeds} error={error} status={status} noIdentity={identity.error} onOpen={open} />
  return (
    <CityOpener
      key={parcel}
      parcel={parcel}
      me={me}
      // Until they are known nobody can say whose city it is.
      deeds={deeds.data ?? (deeds.error || identity.error ? [] : null)}
      onLeave={leave}
      onNotKept={setError}
      onFail={(why) => {
        setError(why)
        setParcel(null)
      }}
    />
  )
}

/** Follows the last save of a city that was left. */
function useLeftStatus() {
  const [status, setStatus] = useState<LeftStatus | null>(null)
  const newest = useRef(0)
  const tell = ({ name, saved }: Leaving) => {
    if (!saved) return
    const run = ++newest.current
    const show = (next: LeftStatus | null) => {
      if (run === newest.current) setStatus(next)
    }
    show({ text: `Saving ${name} on chain…`, busy: true })
    void saved.then(({ txid }) => {
      const text = txid
        ? `${name} is saved on chain.`
        : `${name} could not be saved on chain just now. It is kept on this device; open it and save again.`
      show({ text, busy: false })
      later(TOLD_MS, () => show(null))
    })
  }
  return [status, tell] as const
}
