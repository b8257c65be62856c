import { openApp } from '#common/open-app.ts'
import { playItem } from './player.ts'
import type { PlayerItem } from './player-item.ts'

/** Opens the player's window on the desktop, and plays the item there when one is given. */
export function openPlayerApp(item?: PlayerItem): void {
  if (item) playItem(item)
  openApp('player')
}
