// Where the view lies in the app's page: below the bar that the app draws for it, above the shell's bottom bars.

/** Height of the bar over a page, in pixels. */
const BAR_HEIGHT = 68

/** How many pixels the phone itself needs at the top. */
function safeTop(): number {
  const probe = document.createElement('div')
  probe.style.cssText = 'position:fixed;height:env(safe-area-inset-top,0px);visibility:hidden'
  document.body.append(probe)
  const { height } = probe.getBoundingClientRect()
  probe.remove()
  return Math.ceil(height)
}

export const topInset = (): number => BAR_HEIGHT + safeTop()

/** How many pixels the shell's bottom bars take up. They stay visible below a page. */
export function bottomInset(): number {
  let free = innerHeight
  for (const name of ['.m-nav', '.phone-bar']) {
    const { top = 0, bottom = 0, height = 0 } = document.querySelector(name)?.getBoundingClientRect() ?? {}
    if (height > 0 && bottom >= free - 2) free = top
  }
  return Math.ceil(innerHeight - free)
}

/** A colour of the theme as the phone wants it: "#221a30". */
export function themeColor(variable: string, otherwise: string): string {
  const value = getComputedStyle(document.documentElement).getPropertyValue(variable).trim()
  const probe = document.createElement('div')
  probe.style.color = value
  document.body.append(probe)
  const parts =
    getComputedStyle(probe)
      .color.match(/[\d.]+/g)
      ?.slice(0, 3) ?? []
  probe.remove()
  if (!value || parts.length < 3) return otherwise
  return `#${parts.map((part) => Math.round(Number(part)).toString(16).padStart(2, '0')).join('')}`
}
