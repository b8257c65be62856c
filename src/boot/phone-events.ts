// Passes on what the phone tells the app: which links to open, and when the app comes to the front or goes to the back.
import { announce } from '#common/events.ts'
import { phone } from '#phone/phone.ts'

declare global {
  interface Window {
    /** Links that no screen has taken yet. */
    __quenrixOpen?: string[]
  }
}

const OUR_LINKS = /^(https?:\/\/|quenrix:)/i

/** Passes on links, and whether the app is in front, until the returned function is called. */
export function followPhone(): () => void {
  const open = (link: string | null) => {
    if (!link || !OUR_LINKS.test(link)) return
    window.__quenrixOpen = [...(window.__quenrixOpen ?? []), link]
    announce('quenrix:open-url', link)
  }
  // If the phone can't say which link started the app, the app starts as usual.
  phone.life.launchLink().then(open, () => {})
  const stops = [phone.life.onLink(open), phone.life.onFront((front) => announce('quenrix:front', front))]
  return () => {
    for (const stop of stops) stop()
  }
}
