import { isRetroCode, toggleRetroMode } from '../retro/mode.ts'
import { isPartnerWord, openPartnerPage } from '../retro/partner-word.ts'
import { closeLauncher } from './home.ts'

/** Enter in a search: two hidden words do something, any other text is searched for already. */
export function runSearchWord(text: string): void {
  const hidden = isRetroCode(text) ? toggleRetroMode : isPartnerWord(text) ? openPartnerPage : null
  if (!hidden) return
  closeLauncher()
  hidden()
}
