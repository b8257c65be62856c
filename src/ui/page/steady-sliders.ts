// A finger that scrolls the page may begin on a slider, and the browser has moved that before it knows.

const isSlider = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'range'

/** From then on a slider that the page was scrolled by stays where it was. */
export function steadySliders(): void {
  let before = ''
  const onPress = ({ target }: Event) => {
    if (isSlider(target)) before = target.value
  }
  const onScroll = ({ target }: Event) => {
    if (!isSlider(target)) return
    // By the browser's own setter: React takes no notice of what was set through its own.
    Reflect.set(HTMLInputElement.prototype, 'value', before, target)
    target.dispatchEvent(new Event('input', { bubbles: true }))
  }
  // Before the slider's own listeners.
  addEventListener('pointerdown', onPress, true)
  addEventListener('pointercancel', onScroll, true)
}
