import { appOfWindow } from '#apps/apps.ts'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { Sign } from '../home/signs.tsx'

/** The picture of the app that a window shows, or a sign of this `size` if there is no such app. */
export function WindowMark({ kind, size }: { kind: string; size: number }) {
  const app = appOfWindow(kind)
  return app ? <AppGlyph entry={app} /> : <Sign name="window" size={size} />
}
