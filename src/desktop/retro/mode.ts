// Drummet SV, the hidden text-mode display: its switch. The rules of its look hang on the root element's attribute and load
// with the first use. Whoever starts the page imports this file, so that the mode survives a restart.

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

/** Answers the new state. */
export function toggleRetroMode(): boolean {
  const on = !isRetroModeOn()
  setRetroMode(on)
  return on
}

export const onRetroMode = (listener: (on: boolean) => void): (() => void) =>
  listen('quenrix:drummetsv', ({ on }) => listener(on))

dressPage(isRetroModeOn())
