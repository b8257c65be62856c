// The open wallet with the fake facade. ?tab=send opens another tab, ?state=new|failed shows it in other states,
// ?lines=5000 with a long history, ?pieces=20001 with a large wallet.
import { useEffect, useState } from 'react'
import { pause } from '#common/clock.ts'
import { announce, type ShellTab } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, newWalletState, sampleState } from '../../../test/samples.ts'
import { useOpenWallet } from './background/use-open-wallet.ts'
import { OpenShell } from './open-shell.tsx'

/**
 * The query is read once, when the module loads, so another state, tab or size needs a new page
 * load.
 */
const wanted = new URLSearchParams(location.search)
const mode = wanted.get('state')

const hour = 3600
/**
 * In seconds, while `Date.now()` counts milliseconds, because the entries below subtract whole
 * hours in seconds from it.
 */
const today = Math.floor(Date.now() / 1000)

/**
 * Makes an entry that grows older with its index: each step is one block lower and five hours
 * earlier, so index 2 lies ten hours back at height 899,998. `change` is spread last, so it wins
 * over the defaults, even with a null height or time.
 */
const line = (index: number, change: Partial<ActivityEntry>): ActivityEntry => ({
  txid: index.toString(16).padStart(64, 'a'),
  height: 900_000 - index,
  time: today - index * 5 * hour,
  delta: 0,
  sent: 0,
  received: 0,
  kind: 'received',
  group: 'money',
  counterparty: null,
  ordinalsIn: 0,
  ordinalsOut: 0,
  what: '',
  ...change,
})

/**
 * Without `?lines` this is `Number(null)`, which is 0, and the list is empty. The indexes start at
 * 1000 to stay past 100 to 399, which the parts of the folded entry use.
 */
const MANY = Array.from({ length: Number(wanted.get('lines')) }, (_, at) => line(1000 + at, { delta: at + 1 }))

/**
 * The folded entry agrees with itself: 1,400 clicks of 20 make its delta of 28,000. Its `parts`
 * hold just 300 of them, so the count can't be taken from their length.
 */
const LINES = [
  line(0, { delta: 1_500_000, height: null, time: null }),
  line(1, { delta: -50_000_123, kind: 'sent', counterparty: '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f' }),
  line(2, { group: 'record', kind: 'record', what: 'Posted', detail: '"Good morning"', house: true }),
  line(3, { kind: 'ordinal-in', group: 'ordinal', ordinalsIn: 2 }),
  line(4, {
    fold: 'click-in',
    what: '1,400 clicks paid you',
    detail: '"moon"',
    count: 1400,
    delta: 28_000,
    parts: Array.from({ length: 300 }, (_, part) => line(100 + part, { delta: 20, detail: '"moon"', what: 'A click' })),
  }),
  line(5, { kind: 'self', delta: -23 }),
  line(6, { delta: 250_000_000, what: 'From your faucet' }),
  ...MANY,
]

/** The price is the only answer that services give here. All other requests fail. */
const PRICE = {
  usd: 45.1,
  change24h: 1.2,
  line: Array.from({ length: 24 }, (_, at) => 44 + Math.sin(at / 3) + at / 20),
  at: today,
  source: 'CoinGecko',
}

/** A new wallet, the usual one, or one with as many coins and pieces as asked for. */
function stateToShow(): WalletState {
  if (mode === 'new') return newWalletState()
  const state = { ...sampleState(), refreshWarning: mode === 'failed' ? 'The chain could not be read.' : null }
  // A missing or unreadable `?pieces` gives 0 or NaN; both are falsy, so the sample state is
  // returned unchanged. With 20001, the copied coins differ in `vout`, 0 to 20000, and the copied
  // pieces in the number after the underscore.
  const many = Number(wanted.get('pieces'))
  const [coin] = state.utxos
  const [piece] = state.ordinals
  if (!many || !coin || !piece) return state
  return {
    ...state,
    utxos: Array.from({ length: many }, (_, vout) => ({ ...coin, vout })),
    ordinals: Array.from({ length: many }, (_, at) => ({ ...piece, outpoint: `${piece.outpoint.slice(0, 64)}_${at}` })),
  }
}

/**
 * Puts the fake answers in place for requests and for the facade. It has to run before anything
 * that calls the facade is mounted, which `OpenWalletShell` takes care of.
 */
function setFacade(): void {
  answerRequests(async (url) =>
    url.endsWith('/api/price') ? Response.json(PRICE) : new Response(null, { status: 404 }),
  )
  const state = stateToShow()
  // One error shared by the refresh, the activity page and the waiting payments when
  // `?state=failed` is set.
  const failing = new Error('The network did not answer. Check the connection and try again.')
  fakeFacade({
    wallet: {
      state,
      refresh: mode === 'failed' ? failing : () => pause(600).then(() => ({ ...state, lastRefresh: Date.now() })),
      readingNow: null,
      feeRate: 100,
      explainAddress: new Error('Nothing comes on this stage.'),
      receiveAddress: { address: IDENTITY.address, path: 'identity', sourceId: MAIN_ID },
      identityAddress: IDENTITY,
      identities: [{ sourceId: MAIN_ID, label: 'Quenrix', identityAddress: IDENTITY.address, active: true }],
      activityPage:
        mode === 'failed' ? failing : { entries: mode === 'new' ? [] : LINES, more: mode !== 'new', cursor: null },
      pocketPeek: null,
      yoursHidden: { found: [], checked: [] },
      // Succeeds in every mode, after a wait long enough to see the screen at work. The amounts
      // add up: 50,000,000 sent, a fee of 23 and 199,999,977 in change come to 250,000,000. The
      // state returned is the one from before, so the balance doesn't fall.
      send: () =>
        pause(1500).then(() => ({
          txid: 'ab'.repeat(32),
          satoshisSent: 50_000_000,
          fee: 23,
          inputsUsed: 1,
          sourcesUsed: [MAIN_ID],
          rawTx: '',
          change: 199_999_977,
          changeOutputs: 4,
          changeSourceId: MAIN_ID,
          state,
        })),
    },
    pay: {
      waiting:
        mode === 'failed'
          ? failing
          : mode === 'new'
            ? []
            : [{ messageId: '1', sender: IDENTITY.pub, token: { amount: 120_000 } }],
      accept: () => pause(800),
      decline: () => pause(800),
    },
    paymail: { mine: ['ann@wallet.invalid'], take: { taken: [], failed: [] } },
    app: { notifyNativeAllowed: false, openExternal: true },
    chains: { accounts: new Error('No other chains on this stage.') },
    update: { torState: { on: false, status: 'off' } },
    brc100: { status: { running: false, port: 0, error: null, grants: [], trusted: [], log: [] } },
  })
}

/** Shows an open wallet with all its tabs. */
export function OpenWalletShell() {
  // Holds back `Opened` for the first render. React runs the effects of a child before those of
  // its parent, so if it were mounted at once, its effects would run before `setFacade`.
  const [ready, setReady] = useState(false)
  useEffect(() => {
    setFacade()
    setReady(true)
  }, [])
  return ready && <Opened />
}

function Opened() {
  const session = useOpenWallet()
  const { wallet, open } = session
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is opened once.
  useEffect(() => {
    // Until this has set the wallet, `wallet` is empty and nothing is rendered.
    open(stateToShow())
    const tab = wanted.get('tab')
    // `OpenShell` is mounted in a later render, after `open` has taken effect. An event announced
    // right here would come before it could listen, hence the short delay.
    if (tab) setTimeout(() => announce('quenrix:tab', tab as ShellTab), 100)
  }, [])
  return wallet && <OpenShell session={{ ...session, wallet }} phrase={null} onPhrase={() => {}} />
}
