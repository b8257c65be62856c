const PULL_TO_CLOSE = 70

/**
 * Closes a panel when its grip is pulled down. Only a narrow page shows the grip, on a panel that comes up from the
 * lower edge.
 */
export function startPulling(panel: HTMLElement, close: () => void) {
  let from: number | null = null
  const pulledBy = (event: PointerEvent) => (from === null ? 0 : Math.max(0, event.clientY - from))
  panel.addEventListener('pointerdown', (event) => {
    if (!(event.target as Element).matches('.grip')) return
    from = event.clientY
    panel.setPointerCapture(event.pointerId)
    panel.classList.add('pulled')
  })
  panel.addEventListener('pointermove', (event) => {
    if (from !== null) panel.style.translate = `0 ${pulledBy(event)}px`
  })
  const release = (event: PointerEvent) => {
    if (from === null) return
    const isClosed = event.type === 'pointerup' && pulledBy(event) > PULL_TO_CLOSE
    from = null
    panel.classList.remove('pulled')
    panel.style.translate = ''
    if (isClosed) close()
  }
  panel.addEventListener('pointerup', release)
  panel.addEventListener('pointercancel', release)
}
