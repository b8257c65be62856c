import { announce } from '#common/events.ts'
import type { PlayerItem } from './player-item.ts'

let toWatch: PlayerItem | null = null

/** Opens the player's window on the desktop, and plays the item there when one is given. */
export function openPlayerApp(item?: PlayerItem): void {
  if (item) toWatch = item
  announce('quenrix:tab', 'apps')
  announce('quenrix:open-app', { id: 'player' })
  announce('quenrix:player-watch')
}

/** What the player's window was opened for; once. */
export function takeItemToWatch(): PlayerItem | null {
  const item = toWatch
  toWatch = null
  return item
}
