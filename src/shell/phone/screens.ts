// The screens that the shell shows, one row each. A row has the screen's name for messages, the module that exports the
// screen as its default, and the properties that the shell gives to the screen. The module is loaded in the background,
// or when the screen is first shown. To add a screen, put a row at its place:
//
//   settings: screen('Settings', () => import('#wallet-screens/settings/settings-screen.tsx'), (shell) => ({
//     state: shell.wallet,
//     onState: shell.onState,
//   })),
//
// If a place has no row, the shell leaves out the screen and some of the buttons that would open it. Remove the other
// buttons yourself. See shell.ts for everything that a screen can use: above all `shell.run`, which runs a task for the
// user, keeps the shell busy and reports a failure in the error line. `shell.open('backup', id)` opens a dialog, whose
// row gets that id as `of`. A screen that crashes or is still loading does not affect the rest of the page, except for
// `coinsHub`, which wraps all of it.

import { type ComponentType, createElement, type ReactElement, type ReactNode } from 'react'
import { appOfId, isThere } from '#apps/apps.ts'
import { APP_VERSION } from '#common/version.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import type { Shell } from './shell.ts'
import { spendableOf } from './wallets/shown-wallets.ts'

/** The places where a screen can appear. */
export type Place =
  /** A tab of its own, with the way back above it; `shell.go('tokens')` leads there. */
  | 'activity'
  | 'tokens'
  | 'send'
  | 'receive'
  /** On the settings tab, below the buttons that lock the wallet, back it up and add another. */
  | 'settings'
  /**
   * Dialogs over everything. `shell.open(…)` opens them, and they close themselves with `shell.close`. `of` is a
   * wallet's id, or nothing for all wallets; for `addWallet`, 'phrase' starts with typing in a recovery phrase.
   */
  | 'addWallet'
  | 'backup'
  | 'pocket'
  /** The two tabs of the dialog "Your profile". */
  | 'profile'
  | 'names'
  /** Wraps the whole shell, which it gets as `children`. */
  | 'coinsHub'
  /** On the wallet's home, under its tabs "Tokens" and "Assets". */
  | 'homeTokens'
  | 'homeAssets'
  /** What the wallets hold, from pieces to single coins, on a page of its own: `shell.go('pieces')`. */
  | 'pieces'
  /** Notes about the balance, below the home's buttons. */
  | 'balanceNotes'
  /**
   * Always mounted while a wallet is open. It asks its question in the element `shell.questionPlace`, which lies below
   * the buttons, so that they don't move when the question appears.
   */
  | 'sitesIdentity'
  /** Always mounted while a wallet is open. It only shows something if there is a newer version of the app. */
  | 'updateCheck'

interface ShellScreen {
  name: string
  /** Loads the screen's code in advance, so that the first press opens it at once. */
  load: () => Promise<unknown>
  show(shell: Shell, of?: string, children?: ReactNode): ReactElement
}

export const SCREENS: Partial<Record<Place, ShellScreen>> = {
  activity: screen(
    'Activity',
    () => import('#wallet-screens/activity/activity-screen.tsx'),
    ({ wallet }) => ({ wallet }),
  ),
  tokens: screen(
    'Tokens',
    () => import('#wallet-screens/tokens/tokens-view.tsx'),
    ({ wallet }) => ({ state: wallet }),
  ),
  send: screen(
    'Send',
    () => import('#wallet-screens/send/send-screen.tsx'),
    (shell) => ({
      spendableOf: (sourceIds) => spendableOf(shell.wallet, sourceIds),
      sourceIds: shell.payingSourceIds,
      shownSourceIds: shell.shownSourceIds,
      watched: shell.shown.watched,
      identitySourceId: shell.wallet.settings.identitySourceId,
      changeSourceId: shell.focus ?? undefined,
      sources: shell.wallet.sources,
      busy: shell.busy,
      refreshing: shell.refreshing,
      onSend: (request) =>
        shell.busyWith(async () => {
          const sent = await window.quenrix.wallet.send(request)
          shell.onState(sent.state)
          return sent
        }),
      onPay: (pay) => shell.busyWith(pay),
      onState: shell.onState,
      onNote: shell.onNote,
    }),
  ),
  receive: screen(
    'Receive',
    () => import('#wallet-screens/receive/receive-screen.tsx'),
    (shell) => ({
      sources: shell.wallet.sources,
      selected: shell.shownSourceIds,
      identitySourceId: shell.wallet.settings.identitySourceId,
      focusSourceId: shell.focus,
      funnel: shell.wallet.settings.funnelToNative !== false,
      onArrival: () => void shell.refresh(),
      onDone: () => shell.go('assets'),
    }),
  ),
  coinsHub: screen(
    'Coins',
    () => import('#wallet-screens/coins/hub/coins-hub-provider.tsx'),
    (shell) => ({
      state: shell.wallet,
      shownSourceIds: shell.shownSourceIds,
      total: shell.shown.total,
      spendable: shell.spendable,
      elsewhere: { others: shell.shown.spendable - shell.spendable, watched: shell.shown.watched },
      sendBsv: async (to, satoshis, max) => {
        const sent = await window.quenrix.wallet.send({
          to,
          satoshis,
          sweep: max,
          fromSourceIds: shell.payingSourceIds,
          ...(shell.focus && { changeSourceId: shell.focus }),
        })
        shell.onState(sent.state)
        return sent
      },
      onState: shell.onState,
      Guard: AppErrorBoundary,
    }),
  ),
  homeTokens: screen(
    'What you hold',
    () => import('#wallet-screens/coins/lists/home-tokens.tsx'),
    (shell) => ({ onManage: () => shell.go('tokens') }),
  ),
  homeAssets: screen(
    'Assets',
    () => import('#wallet-screens/assets/assets-view.tsx'),
    (shell) => ({ ...ownedIn(shell), onManage: () => shell.go('pieces'), onTokens: () => shell.go('tokens') }),
  ),
  pieces: screen(
    'Assets',
    () => import('#wallet-screens/assets/assets-view.tsx'),
    (shell) => ({ ...ownedIn(shell), onBack: () => shell.go('assets') }),
  ),
  pocket: screen(
    'Posting pocket',
    () => import('#wallet-screens/pocket/pocket-dialog.tsx'),
    ({ wallet, close }) => ({ wallets: wallet.sources, onClose: close }),
  ),
  profile: screen(
    'Your profile',
    () => import('#wallet-screens/profile/profile-screen.tsx'),
    () => ({}),
  ),
  names: screen(
    'Your names',
    () => import('#wallet-screens/names/names-screen.tsx'),
    // Show the $handle first: people who come here from the wallet want a name to be paid at, not a web address.
    () => ({ first: 'handle' as const }),
  ),
  balanceNotes: screen(
    'Balance notes',
    () => import('../notes/balance-notes.tsx'),
    (shell) => ({ shell }),
  ),
  sitesIdentity: screen(
    'Your identity on sites',
    () => import('../notes/sites-identity-note.tsx'),
    (shell) => ({ shell }),
  ),
  updateCheck: screen(
    'Updates',
    () => import('../notes/update-check.tsx'),
    () => ({
      current: APP_VERSION,
      platform: 'android' as const,
    }),
  ),
  settings: screen(
    'Settings',
    () => import('#wallet-screens/settings/settings-screen.tsx'),
    (shell) => ({
      state: shell.wallet,
      busy: shell.busy || shell.refreshing,
      run: shell.run,
      refresh: shell.refresh,
      onState: shell.onState,
      onNote: shell.onNote,
      hasApp: (id) => {
        const app = appOfId(id)
        return app !== undefined && isThere(app)
      },
      onPhrase: shell.showPhrase,
    }),
  ),
  addWallet: screen(
    'Add a wallet',
    () => import('#wallet-screens/add-wallet/add-wallet-dialog.tsx'),
    (shell, of) => ({
      busy: shell.busy || shell.refreshing,
      start: of === 'phrase' ? ('phrase' as const) : undefined,
      onState: shell.onState,
      onClose: shell.close,
    }),
  ),
  backup: screen(
    'Back up',
    () => import('#wallet-screens/backup/backup-dialog.tsx'),
    (shell, of) => ({ wallets: shell.wallet.sources, start: of, onClose: shell.close }),
  ),
}

/** Returns the properties for the screen with the user's collectibles and tokens. */
const ownedIn = ({ wallet, shown, shownSourceIds, open, onState }: Shell) => ({
  wallet,
  held: shown,
  left: wallet.ordinalsMore,
  shownSourceIds,
  collections: wallet.collections,
  sources: wallet.sources,
  truncated: shown.balances.some(({ hasMore }) => hasMore),
  onImport: () => open('addWallet'),
  onState,
})

function screen<Props extends object>(
  name: string,
  load: () => Promise<{ default: ComponentType<Props> }>,
  props: (shell: Shell, of?: string) => Props,
): ShellScreen {
  const Screen = lazyScreen(load)
  return { name, load, show: (shell, of, children) => createElement(Screen, props(shell, of), children) }
}
