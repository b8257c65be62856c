import { announce } from '#common/events.ts'
import { onPhone } from './platform.ts'

/**
 * Opens a web address outside the app. Call this right after a tap. Otherwise Safari opens no tab, and the app has to
 * ask the user to tap the address.
 */
export function openTab(url: string): void {
  const tab = window.open(url, '_blank')
  // Keeps the other page from controlling this one.
  if (tab) tab.opener = null
  else if (!onPhone) announce('quenrix:held', url)
}
