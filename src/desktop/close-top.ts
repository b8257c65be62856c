import { endArranging, homeNow, setSearch, showRecents } from './home/home.ts'
import { windowsNow } from './windows/open-windows.ts'
import type { Opener } from './windows/window.ts'
import { topWindow } from './windows/window-list.ts'

/** Does what the phone's back key should do: closes what is on top, or takes an app back to its previous page. */
export function closeTop(opener: Opener): void {
  const top = topWindow(windowsNow())
  const back = top && document.querySelector<HTMLElement>(`[data-window="${top.id}"] [data-back]`)
  const dialog = [...document.querySelectorAll('dialog[open]')].findLast((one) => !one.closest('[hidden], [inert]'))
  const { recents, arranging, search } = homeNow()
  if (dialog) dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  else if (recents !== null) showRecents(null)
  else if (arranging && !top) endArranging()
  else if (search && !top) setSearch('')
  else if (back) back.click()
  else if (top) opener.closeWindow(top.id)
}
