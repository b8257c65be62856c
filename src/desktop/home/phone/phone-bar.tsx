import { closeChatBox } from '../../chat/chat.ts'
import { ChatKey } from '../../chat/chat-key.tsx'
import { NotificationBell } from '../../notices/bell.tsx'
import { RetroExit } from '../../retro/retro-exit.tsx'
import { changeWindows, useWindows } from '../../windows/open-windows.ts'
import { topWindow } from '../../windows/window-list.ts'
import { useDesk } from '../desk.ts'
import { showRecents, useHome } from '../home.ts'
import { MemberViewBadge } from '../member-view.tsx'
import { Sign } from '../signs.tsx'
import { WalletMoney } from '../wallet-money.tsx'
import styles from './phone-bar.module.css'

/**
 * The buttons below the phone's home screen and its open apps. The in-app browser finds this bar by its class
 * `phone-bar`, and keeps web pages above it.
 */
export function PhoneBar() {
  const { look, money, onWallet } = useDesk()
  const windows = useWindows()
  const { recents } = useHome()
  const goHome = () => {
    closeChatBox()
    showRecents(null)
    changeWindows((all) => all.map((one) => (one.min ? one : { ...one, min: true })))
  }
  const toggleRecents = () => {
    closeChatBox()
    const byId = [...windows].sort((a, b) => a.id - b.id)
    const top = topWindow(windows)
    showRecents(recents === null ? Math.max(0, top ? byId.indexOf(top) : 0) : null)
  }
  const open = windows.length
  return (
    <div role="toolbar" aria-label="Apps" data-retro="taskbar" className={`phone-bar ${styles.bar}`}>
      <button type="button" title="the wallet" className={styles.money} onClick={onWallet}>
        <Sign name="wallet" size={16} />
        {look.money && money !== null ? <WalletMoney sats={money} /> : <span className="unseen">the wallet</span>}
      </button>
      <MemberViewBadge />
      <button type="button" title="home" onClick={goHome}>
        <Sign name="home" />
      </button>
      <ChatKey phone />
      <NotificationBell phone />
      <div>
        <RetroExit label="EXIT" title="Leave Drummet SV" />
      </div>
      <button
        type="button"
        title="open apps"
        aria-label={open > 0 ? `open apps, ${open}` : 'open apps'}
        aria-expanded={recents !== null}
        onClick={toggleRecents}
      >
        <Sign name="open" />
        {open > 0 && <small>{open}</small>}
      </button>
    </div>
  )
}
