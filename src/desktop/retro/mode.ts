// Switches Drummet SV, the hidden text-mode display, on and off. Its styles depend on an attribute of the root element,
// and load at the first use. The page imports this file when it starts, so that the mode survives a restart.

import { announce, listen } from '#common/events.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'

const KEY = 'quenrix.drummetsv'
const CODE = '512x342'

/** Whether a text typed into a search is the code that switches the mode. */
export const isRetroCode = (text: string): boolean => text.toLowerCase().replace(/\s/g, '') === CODE

export const isRetroModeOn = (): boolean => readStored(KEY) === 'on'

function dressPage(on: boolean): void {
  if (typeof document === 'undefined') return
  if (!on) return void delete document.documentElement.dataset.drummetsv
  document.documentElement.dataset.drummetsv = 'on'
  void import('./style/retro.css')
}

export function setRetroMode(on: boolean): void {
  writeStored(KEY, on ? 'on' : null)
  dressPage(on)
  announce('quenrix:drummetsv', { on })
}

/** Returns whether the mode is on now. */
export function toggleRetroMode(): boolean {
  const on = !isRetroModeOn()
  setRetroMode(on)
  return on
}

export const onRetroMode = (listener: (on: boolean) => void): (() => void) =>
  listen('quenrix:drummetsv', ({ on }) => listener(on))

dressPage(isRetroModeOn())
