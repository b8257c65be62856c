// Where the Zevizo app is sent: it may be open already, or still load.
import { type AppEvents, announce } from '#common/events.ts'

export type ZevizoTarget = AppEvents['quenrix:zevizo']

declare global {
  interface Window {
    /** The last target that no Zevizo app has taken yet. */
    __quenrixZevizoGo?: ZevizoTarget
  }
}

export function goZevizo(target: ZevizoTarget): void {
  window.__quenrixZevizoGo = target
  announce('quenrix:zevizo', target)
  announce('quenrix:open-app', { id: 'zevizo' })
}

/** The waiting target, once. */
export function takeTarget(): ZevizoTarget | undefined {
  const target = window.__quenrixZevizoGo
  delete window.__quenrixZevizoGo
  return target
}
