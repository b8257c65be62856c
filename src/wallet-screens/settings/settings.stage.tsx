// The settings with the fake facade. ?open=advanced unfolds the advanced settings, ?state=failed makes some requests
// fail.
import { type ReactNode, useEffect, useState } from 'react'
import { pause } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { PermissionGrant } from '#common/types/app-wallet.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import SettingsScreen from './settings-screen.tsx'

const wanted = new URLSearchParams(location.search)
const fails = wanted.get('state') === 'failed'

/**
 * Makes a spending grant without an end, and change overrides any part of it. The id is the site's
 * name, so two grants for one site need different ids.
 */
const grant = (originator: string, change: Partial<PermissionGrant>): PermissionGrant => ({
  id: originator,
  originator,
  action: 'spending',
  key: 'spend',
  grantedAt: 0,
  expiresAt: null,
  ...change,
})

/**
 * Answers by path. A path that is not listed gets an empty object, and with ?state=failed they all
 * do.
 */
const ANSWERS: Readonly<Record<string, unknown>> = {
  '/api/price': { usd: 45.1, at: Math.floor(Date.now() / 1000), source: 'CoinGecko' },
  '/api/donate': { enabled: true, address: IDENTITY.address, gifts: 12 },
}

function setFacade(): void {
  // Looks at the path alone, so host and query make no difference. The address must be a full one,
  // because URL throws on a bare path.
  answerRequests(async (url) => Response.json(fails ? {} : (ANSWERS[new URL(url).pathname] ?? {})))
  const state = sampleState()
  // Shared by the calls that fail: settings throws it after its pause, while deepScan and status
  // are given it as their answer.
  const failing = new Failure('refused', 'The network did not answer. Check the connection and try again.')
  fakeFacade({
    wallet: {
      state,
      settings: async (patch) => {
        // The pauses leave time to see how the screen looks while it waits.
        await pause(800)
        if (fails) throw failing
        return sampleState({ settings: { ...state.settings, ...patch } })
      },
      rescan: () => pause(3000).then(() => state),
      deepScan: fails
        ? failing
        : () => pause(3000).then(() => ({ found: 3, added: 1, scanned: 1240, truncated: [], state })),
      migrate: () =>
        pause(900).then(() => ({ txid: 'ab', satoshisMoved: 9_999_800, leftBehind: ['1 ordinal'], state })),
      // Finds the same path for whatever address is typed. Index 57 shows the text about the gap
      // limit if the limit is 57 or lower.
      locateAddress: () =>
        pause(900).then(() => ({
          path: "m/44'/236'/0'/0/57",
          templateId: 'bip44-bsv',
          branch: 0,
          index: 57,
          label: 'BIP44 (BSV)',
        })),
    },
    brc100: {
      status: fails
        ? failing
        : {
            running: false,
            port: 0,
            error: null,
            grants: [
              grant('market.example', { action: 'app', key: 'app:trusted', remaining: 100_000_000 }),
              grant('a-rather-long-name-of-a-shop.example', { action: 'addresses' }),
            ],
            trusted: [],
            log: [],
          },
      revokeApp: true,
    },
    update: {
      torState: { on: true, status: 'on' },
      // Turning Tor on answers with a start at 40, so the line reads "Connecting to Tor… 40%" and
      // the switch is disabled.
      torSet: (on) => ({ on, status: on ? 'starting' : 'off', progress: 40 }),
    },
    diagnostics: 'Quenrix mobile 0.99 · Chrome\nOK  storage: write/read ok\nFAIL WhatsOnChain: timed out',
  })
}

/**
 * Holds the children back until the fake facade is in place, because the settings already read
 * window.quenrix while they render, for example in hasTor.
 */
function WithFacade({ children }: { children: ReactNode }) {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    setFacade()
    setReady(true)
    // Waits 200 milliseconds, since the rows are not on the page yet when this effect runs.
    if (wanted.get('open') === 'advanced')
      setTimeout(() => {
        // Finds the row by the start of its text, so renaming "Advanced settings" would break
        // ?open=advanced.
        for (const row of document.querySelectorAll('summary')) if (row.textContent?.startsWith('Advanced')) row.click()
      }, 200)
  }, [])
  return ready && children
}

export const Settings = () => (
  <WithFacade>
    <main style={{ maxWidth: 'var(--column)', margin: 'auto', padding: 'var(--space-4)' }}>
      <h1>Settings</h1>
      <Screen />
    </main>
  </WithFacade>
)

/**
 * Plays the part of the shell: it keeps the wallet state that the settings hand up and tells them
 * when a task runs.
 */
function Screen() {
  // The function itself is passed, so React calls it for the first render only.
  const [state, setState] = useState(sampleState)
  // A count and not a flag, so that overlapping tasks work: with two running it goes from 2 to 1
  // when the first ends, and the screen stays busy until the second ends too.
  const [running, setRunning] = useState(0)
  return (
    <SettingsScreen
      state={state}
      busy={running > 0}
      run={async (task) => {
        setRunning((count) => count + 1)
        await task()
        setRunning((count) => count - 1)
      }}
      refresh={() => pause(1500)}
      onState={setState}
      onNote={() => {}}
      hasApp={() => true}
      onPhrase={() => {}}
    />
  )
}
