// Adds a button to Twetch's site. A press closes the page, and the app shows what the wallet can do about that page.
import type { Channel } from './channel.ts'

const ID = 'quenrix-layer-button'
const PLACE = 'position:fixed;right:14px;bottom:88px;width:46px;height:46px;z-index:2147483647'
const LOOK =
  'width:46px;height:46px;border:0;border-radius:50%;background:#221a30;color:#c1a6f2;font-size:20px;box-shadow:0 4px 14px #0008'

export function addLayerButton({ call }: Channel): void {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', () => add(call))
  else add(call)
}

function add(call: Channel['call']): void {
  if (document.getElementById(ID)) return
  const place = document.createElement('div')
  place.id = ID
  place.style.cssText = PLACE
  const button = document.createElement('button')
  button.style.cssText = LOOK
  button.textContent = '◆'
  button.ariaLabel = 'Quenrix'
  button.addEventListener('click', (event) => {
    event.preventDefault()
    event.stopPropagation()
    call('quenrix.layer', { url: location.href }).catch(() => {})
  })
  // The site's styles do not reach a button inside a shadow root.
  place.attachShadow({ mode: 'closed' }).append(button)
  document.body.append(place)
}
