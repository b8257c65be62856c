// Keeps sliders still while the page scrolls. If the finger starts on a slider, the browser moves the slider before it
// notices the scrolling.

const isSlider = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'range'

/** From now on, moves a slider back to where it was if the finger on it turns out to scroll the page. */
export function steadySliders(): void {
  let before = ''
  const onPress = ({ target }: Event) => {
    if (isSlider(target)) before = target.value
  }
  const onScroll = ({ target }: Event) => {
    if (!isSlider(target)) return
    // Use the browser's own setter. After React's setter, React would see no change and ignore the event.
    Reflect.set(HTMLInputElement.prototype, 'value', before, target)
    target.dispatchEvent(new Event('input', { bubbles: true }))
  }
  // Hears both events before the slider's own listeners do.
  addEventListener('pointerdown', onPress, true)
  addEventListener('pointercancel', onScroll, true)
}
