import './fonts.css'
import { FONTS } from './face.ts'

/** Await this before drawing, or widths are measured in another font. Never fails. */
export async function loadCardFonts(): Promise<void> {
  await Promise.allSettled([FONTS.title, FONTS.small, FONTS.header].map((font) => document.fonts?.load(font)))
}
