import { announce } from '#common/events.ts'
import { onPhone } from './platform.ts'

/**
 * Opens a web address outside the app, at once. Safari opens a tab only while the tap is fresh, and never says so: what it
 * held back, the shell offers for another tap.
 */
export function openTab(url: string): void {
  const tab = window.open(url, '_blank')
  // The other page gets no hand on this one.
  if (tab) tab.opener = null
  else if (!onPhone) announce('quenrix:held', url)
}
