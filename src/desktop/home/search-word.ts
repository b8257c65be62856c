import { isRetroCode, toggleRetroMode } from '../retro/mode.ts'
import { isPartnerWord, openPartnerPage } from '../retro/partner-word.ts'
import { closeLauncher } from './home.ts'

/** Two hidden words do something when they are entered in a search. Returns whether this was one of them. */
export function runSearchWord(text: string): boolean {
  const hidden = isRetroCode(text) ? toggleRetroMode : isPartnerWord(text) ? openPartnerPage : null
  if (!hidden) return false
  closeLauncher()
  hidden()
  return true
}
