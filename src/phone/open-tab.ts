import { announce } from '#common/events.ts'
import { onPhone } from './platform.ts'

/**
 * Opens a web address outside the app. Call it right after a tap: later, Safari opens no tab and does not tell the
 * user. The shell then offers the address for another tap.
 */
export function openTab(url: string): void {
  const tab = window.open(url, '_blank')
  // Keeps the other page from controlling this one.
  if (tab) tab.opener = null
  else if (!onPhone) announce('quenrix:held', url)
}
