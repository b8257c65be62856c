// Draws one frame after the other while a canvas can be seen.

interface Drawing {
  draw(now: number): void
  /** Called when the canvas has changed its size. */
  resize(): void
}

export function frameLoop(canvas: HTMLCanvasElement, { draw, resize }: Drawing) {
  let pending = 0
  let isAlive = true
  let isVisible = true
  let lastError = ''
  const canDraw = () => isAlive && isVisible && !document.hidden

  const frame = (now: number) => {
    pending = 0
    if (!canDraw()) return
    try {
      draw(now)
    } catch (error) {
      const text = error instanceof Error ? (error.stack ?? error.message) : String(error)
      // The same error comes back with every frame, so report it only once.
      if (text !== lastError) console.error('city view:', text)
      lastError = text
    }
    wake()
  }

  const wake = () => {
    if (!pending && canDraw()) pending = requestAnimationFrame(frame)
  }

  const seen = new IntersectionObserver((entries) => {
    isVisible = entries.some(({ isIntersecting }) => isIntersecting)
    wake()
  })
  seen.observe(canvas)
  const sized = new ResizeObserver(() => {
    resize()
    wake()
  })
  sized.observe(canvas)
  document.addEventListener('visibilitychange', wake)

  return {
    wake,
    stop: () => {
      isAlive = false
      cancelAnimationFrame(pending)
      seen.disconnect()
      sized.disconnect()
      document.removeEventListener('visibilitychange', wake)
    },
  }
}
