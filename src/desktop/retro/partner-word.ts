// The hidden word that opens the swap partner's page: typed into a search, or with Control held on the wide desktop.

import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'

const WORD = 'quillsonbard'

export const isPartnerWord = (text: string): boolean => text.trim().toLowerCase() === WORD

export const openPartnerPage = (): void => announce('quenrix:open', { url: hosts.swapPartner, title: 'Zorta' })

/** The longest part at the end of the typed text that is also the beginning of the word. */
export function matchedEnding(typed: string): string {
  for (let from = 0; from < typed.length; from++) if (WORD.startsWith(typed.slice(from))) return typed.slice(from)
  return ''
}

/** Listens for the word typed with Control held, until the returned function is called. */
export function listenForPartnerWord(): () => void {
  let typed = ''
  const forget = () => {
    typed = ''
  }
  const onKeyDown = (event: KeyboardEvent) => {
    const withControlAlone = event.ctrlKey && !event.altKey && !event.metaKey && !event.shiftKey
    if (!withControlAlone || !/^[a-z]$/i.test(event.key)) return
    typed = matchedEnding(typed + event.key.toLowerCase())
    if (!typed) return
    event.preventDefault()
    event.stopPropagation()
    if (typed !== WORD) return
    forget()
    openPartnerPage()
  }
  const onKeyUp = (event: KeyboardEvent) => event.key === 'Control' && forget()
  window.addEventListener('keydown', onKeyDown, true)
  window.addEventListener('keyup', onKeyUp, true)
  window.addEventListener('blur', forget)
  return () => {
    window.removeEventListener('keydown', onKeyDown, true)
    window.removeEventListener('keyup', onKeyUp, true)
    window.removeEventListener('blur', forget)
  }
}
