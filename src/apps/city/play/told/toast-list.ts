// The short messages over a city: which of them stay, and for how long.
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { isUnpaid, messageOf } from '#common/errors.ts'

export interface ToastAction {
  label: string
  /** The button's label while the action runs. */
  busy: string
  /** The first words of the message if the action fails; the reason follows. */
  failed?: string
  icon: string
  run(): Promise<unknown>
}

export interface Toast {
  id: number
  text: string
  kind: 'no' | 'ok' | 'info'
  act?: ToastAction
  busy: boolean
}

/**
 * Adds a message, and removes the oldest ones until three are left. Also removes an older message if it has the same
 * words, or if both it and the new one offer an action. Messages whose action is running always stay.
 */
export function withToast(toasts: readonly Toast[], toast: Toast): Toast[] {
  const stays = ({ text, act, busy }: Toast) => busy || (text !== toast.text && !(act && toast.act))
  const older = toasts.filter(stays)
  let tooMany = older.length - 2
  return [...older.filter(({ busy }) => busy || tooMany-- <= 0), toast]
}

/** Milliseconds that somebody needs to read the text. */
export const readingTime = (text: string): number => 45 * text.length

const shownFor = ({ act, kind, text }: Toast) =>
  act ? 9_000 : Math.max(kind === 'no' ? 3_200 : 4_200, readingTime(text))

export type ShowToast = (text: string, kind?: Toast['kind'], act?: ToastAction) => void

/** `sheet` is the open tray or panel that the messages would cover, if any. */
export function useToasts(sheet: string | null | false) {
  const [toasts, setToasts] = useState<readonly Toast[]>([])
  const next = useRef(0)
  const timers = useRef(new Map<number, () => void>())
  useEffect(() => {
    const running = timers.current
    return () => {
      for (const stop of running.values()) stop()
    }
  }, [])

  // When a tray or panel opens, remove the messages of success, which would cover it.
  useEffect(() => {
    if (sheet) setToasts((all) => all.filter(({ kind, act }) => kind !== 'ok' || act))
  }, [sheet])

  const show: ShowToast = (text, kind = 'no', act) => {
    const toast: Toast = { id: ++next.current, text, kind, act, busy: false }
    setToasts((all) => withToast(all, toast))
    const end = () => setToasts((all) => all.filter(({ id, busy }) => id !== toast.id || busy))
    timers.current.set(toast.id, later(shownFor(toast), end))
  }

  const run = async ({ id, act, busy }: Toast) => {
    if (!act || busy) return
    setToasts((all) => all.map((one) => (one.id === id ? { ...one, busy: true } : one)))
    try {
      await act.run()
    } catch (error) {
      // Offer the action again only if it has certainly paid nothing.
      show(`${act.failed ?? 'That did not work'}: ${messageOf(error)}`, 'no', isUnpaid(error) ? act : undefined)
    } finally {
      setToasts((all) => all.filter((one) => one.id !== id))
    }
  }
  return { toasts, show, run }
}
