// The report that users copy for somebody who is looking for a fault.
import { useEffect, useState } from 'react'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { DiagnosticsPanel } from './diagnostics-panel.tsx'

/**
 * Holds passing and failing lines, so the panel can be seen with both without running real checks.
 */
const REPORT = `Quenrix mobile 0.99.459 · Mozilla/5.0 (Linux; Android 15)
Native HTTP: on
OK  storage: write/read ok
OK  vault file: 2 wallet(s) on disk, kdf N=131072
OK  WhatsOnChain: 200 in 212ms · height 921845
FAIL 1Sat indexer: The request timed out.
OK  ARC policy: 200 in 96ms · 100 sat/1000B
identity wallet: 14 address(es) on the scan list
in memory now: 12 coins, 40 ordinals, 3 sigils, 0 unidentified
last refresh: 12/20/2026, 7:41:59 AM`

export function Diagnostics() {
  const [ready, setReady] = useState(false)
  // The panel's button calls `window.quenrix`, so the panel is rendered only after the fake has
  // been set up with this report.
  useEffect(() => {
    fakeFacade({ diagnostics: REPORT })
    setReady(true)
  }, [])
  return ready && <DiagnosticsPanel />
}
