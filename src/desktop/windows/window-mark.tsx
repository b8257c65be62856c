import { appOfWindow } from '#apps/apps.ts'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { Sign } from '../home/signs.tsx'

/** The picture of the app that a window shows; `size` for those that have none. */
export function WindowMark({ kind, size }: { kind: string; size: number }) {
  const app = appOfWindow(kind)
  return app ? <AppGlyph entry={app} /> : <Sign name="window" size={size} />
}
