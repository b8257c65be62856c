/*
 * Draws the messages in the order of the list and keeps no state of its own. A press on a
 * message's button hands the whole toast back through onAct, and the busy flag in the list then
 * changes the label.
 */
import { Button } from '#ui/controls/button.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import styles from '../play.module.css'
import type { Toast } from './toast-list.ts'

/**
 * Needs an icon for each kind of toast, since the lookup has no fallback.
 */
const SIGNS = { no: 'alert', ok: 'check', info: 'news' } as const

/** The short messages over the city, the newest at the bottom. */
export const Toasts = ({ toasts, onAct }: { toasts: readonly Toast[]; onAct: (toast: Toast) => void }) => (
  <div className={styles.toasts} aria-live="polite">
    {toasts.map((toast) => (
      <div key={toast.id} className={styles.toast} data-kind={toast.kind}>
        <CityIcon name={SIGNS[toast.kind]} size={22} />
        <span>{toast.text}</span>
        {toast.act && (
          <Button
            wide
            kind="main"
            busy={toast.busy}
            icon={<CityIcon name={toast.act.icon} size={18} />}
            onClick={() => onAct(toast)}
          >
            {toast.busy ? toast.act.busy : toast.act.label}
          </Button>
        )}
      </div>
    ))}
  </div>
)
