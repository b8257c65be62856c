import { isRetroCode, toggleRetroMode } from '../retro/mode.ts'
import { isPartnerWord, openPartnerPage } from '../retro/partner-word.ts'
import { closeLauncher } from './home.ts'

/** If `text` is one of the two hidden words, does what that word stands for, and returns true. */
export function runSearchWord(text: string): boolean {
  const hidden = isRetroCode(text) ? toggleRetroMode : isPartnerWord(text) ? openPartnerPage : null
  if (!hidden) return false
  closeLauncher()
  hidden()
  return true
}
