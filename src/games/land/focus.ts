import { openApp } from '#common/open-app.ts'

/** Opens the land map centred on a district. */
export function focusLandMap(height: number): void {
  if (Number.isFinite(height) && height >= 0) openApp('map', String(Math.floor(height)))
}
