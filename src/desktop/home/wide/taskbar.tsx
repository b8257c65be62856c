/*
 * Draws the bar from three sources: the desk gives the look, the balance and the opener, the list
 * of open windows gives one button per window, and the home state says whether the launcher is
 * open and what is searched for. Nothing is kept here except a reference to the start button.
 * Presses go back out through the same modules: the launcher through the home functions, windows
 * through the opener or the window list, the wallet through `onWallet`. A change made there then
 * reaches the bar through the hooks.
 */
import { type ReactNode, useRef } from 'react'
import { Icon } from '#ui/icon.tsx'
import { bringIntoSight } from '#ui/page/into-sight.ts'
import { ChatKey } from '../../chat/chat-key.tsx'
import { NotificationBell } from '../../notices/bell.tsx'
import { RetroExit } from '../../retro/retro-exit.tsx'
import { NetworkTray } from '../../tray/network-tray.tsx'
import { changeWindows, useWindows } from '../../windows/open-windows.ts'
import type { DesktopWindow } from '../../windows/window.ts'
import { patched, topWindow } from '../../windows/window-list.ts'
import { WindowMark } from '../../windows/window-mark.tsx'
import { useDesk } from '../desk.ts'
import { closeLauncher, openLauncher, useHome } from '../home.ts'
import { MemberViewBadge } from '../member-view.tsx'
import { Sign } from '../signs.tsx'
import { WalletMoney } from '../wallet-money.tsx'
import { DesktopClock } from './desktop-clock.tsx'
import { PriceTicker } from './price-ticker.tsx'
import styles from './taskbar.module.css'

/**
 * The bar of the wide desktop. It leads to all apps and to the wallet, and shows the open windows and what is new.
 * `trays` is anything else to show there.
 */
export function Taskbar({ trays }: { trays?: ReactNode }) {
  // `money` is null when there is no balance to show, and the plain WALLET button then takes its
  // place, as it does when `look.money` is off. The check is against null, so a balance of 0 still
  // shows as an amount.
  const { look, money, opener, onWallet } = useDesk()
  const windows = useWindows()
  // While the launcher is open, the field in the bar shows an empty text instead of `search`,
  // because the launcher has a search field of its own.
  const { launcher, search } = useHome()
  // Gives the search field somewhere to send the focus when it is clicked.
  const start = useRef<HTMLButtonElement>(null)
  // The top window decides three things below: which button looks pressed, which one is brought
  // into sight, and whether a press minimizes or raises. If there is no top window, no button
  // matches.
  const top = topWindow(windows)
  // Works as a toggle for the window on top. With A behind B, pressing B sets `min` on B, and
  // pressing A hands its id to `raiseWindow`.
  const press = ({ id }: DesktopWindow) =>
    id === top?.id ? changeWindows((all) => patched(all, id, { min: true })) : opener.raiseWindow(id)
  return (
    <section aria-label="Taskbar" data-retro="taskbar" className={styles.bar}>
      <button
        ref={start}
        type="button"
        title="All apps: every app, the featured ones first"
        aria-label="All apps"
        aria-pressed={launcher}
        data-retro="start"
        className={styles.start}
        onClick={() => (launcher ? closeLauncher() : openLauncher())}
      >
        <Sign name="wallet" size={14} />
      </button>
      <search className={styles.find}>
        <Icon name="search" size={14} />
        <input
          type="search"
          aria-label="Search"
          placeholder="every app, a name, a picture you claimed"
          autoComplete="off"
          value={launcher ? '' : search}
          // Don't open the launcher on focus: people who use the keyboard may only want to get past this field.
          onClick={() => {
            // Take the focus out of this field: the launcher has its own search field.
            start.current?.focus()
            // Opens the launcher without a text. Text that is typed here takes the other way,
            // through `onChange`, which passes it along so that the first letter is not lost.
            openLauncher()
          }}
          onChange={({ target }) => openLauncher(target.value)}
        />
      </search>
      {look.money && money !== null ? (
        <button
          type="button"
          title="What you have, in every wallet. Press to open the wallet; Personalize hides it."
          className={styles.money}
          onClick={onWallet}
        >
          <Sign name="wallet" size={12} />
          <WalletMoney sats={money} dollars />
        </button>
      ) : (
        <button type="button" title="the wallet" className={styles.money} onClick={onWallet}>
          <Sign name="wallet" size={12} />
          WALLET
        </button>
      )}
      <div className={styles.windows}>
        {windows.map((one) => (
          <button
            key={one.id}
            ref={one.id === top?.id ? bringIntoSight : undefined}
            type="button"
            title={one.min ? 'restore' : one.id === top?.id ? 'minimize' : 'bring to front'}
            aria-pressed={one.id === top?.id}
            data-min={one.min || undefined}
            onClick={() => press(one)}
          >
            <WindowMark kind={one.kind} size={14} />
            <span>{one.title}</span>
          </button>
        ))}
        {windows.length === 0 && look.chatBar === 'off' && <p>the internet from the other timeline</p>}
      </div>
      <MemberViewBadge />
      {trays}
      <PriceTicker onOpen={onWallet} />
      <NotificationBell phone={false} />
      <ChatKey phone={false} />
      <div>
        <RetroExit label="EXIT DRUMMET SV" title="Leave Drummet SV: the wallet as it was" />
      </div>
      <NetworkTray />
      {look.clock !== 'off' && <DesktopClock clock={look.clock} />}
    </section>
  )
}
