import './fonts.css'
import { FONTS } from './face.ts'

/** Await it before drawing: else widths are measured in other letters. Never fails. */
export async function loadCardFonts(): Promise<void> {
  await Promise.allSettled([FONTS.title, FONTS.small, FONTS.header].map((font) => document.fonts?.load(font)))
}
