import { isRetroCode, toggleRetroMode } from '../retro/mode.ts'
import { isPartnerWord, openPartnerPage } from '../retro/partner-word.ts'
import { closeLauncher } from './home.ts'

/** Enter in a search: two hidden words do something. Answers whether it was one. */
export function runSearchWord(text: string): boolean {
  const hidden = isRetroCode(text) ? toggleRetroMode : isPartnerWord(text) ? openPartnerPage : null
  if (!hidden) return false
  closeLauncher()
  hidden()
  return true
}
