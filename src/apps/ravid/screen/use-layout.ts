import { useEffect, useMemo, useState } from 'react'
import { later } from '#common/clock.ts'
import { oasisApps } from '../data/apps.ts'
import type { OasisHost } from '../data/reader.ts'
import { type ActivityByApp, layOutOasis, type OasisLayout } from '../layout/layout.ts'

/**
 * How long to wait for the network to say how busy the apps are. After that, the city is built as if all apps were
 * idle. If the answer comes later, the city is built again.
 */
const PATIENCE_MS = 6_000

/** Returns the city's plan; null until the network has said how busy the apps are, or has taken too long. */
export function useLayout(apps: Parameters<typeof oasisApps>[0], host: OasisHost): OasisLayout | null {
  const [activity, setActivity] = useState<ActivityByApp | null>(null)
  useEffect(() => {
    let isOn = true
    const goOn = () => setActivity((known) => known ?? {})
    const stopWaiting = later(PATIENCE_MS, goOn)
    host.busy().then((busy) => isOn && setActivity(busy), goOn)
    return () => {
      isOn = false
      stopWaiting()
    }
  }, [host])
  const houses = oasisApps(apps)
  const [standing, setStanding] = useState(houses)
  if (JSON.stringify(houses) !== JSON.stringify(standing)) setStanding(houses)
  return useMemo(() => activity && layOutOasis(standing, activity), [standing, activity])
}
