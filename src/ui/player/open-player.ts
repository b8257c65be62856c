import { openApp } from '#common/open-app.ts'
import { playItem } from './player.ts'
import type { PlayerItem } from './player-item.ts'

/** Opens the Player, and plays the item if there is one. */
export function openPlayerApp(item?: PlayerItem): void {
  if (item) playItem(item)
  openApp('player')
}
