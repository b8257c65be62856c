// Finds and makes elements on the maps' pages.

/** The first element with this class. The page must have one. */
export const partOf = <T extends HTMLElement>(name: string) => document.querySelector<T>(`.${name}`) as T

/** Makes an element with a class and a text. What strangers wrote is set as text, never as markup. */
export function element<T extends keyof HTMLElementTagNameMap>(
  tag: T,
  className = '',
  text = '',
): HTMLElementTagNameMap[T] {
  const made = document.createElement(tag)
  made.className = className
  made.textContent = text
  return made
}

export function button(text: string, onPress: () => void, className = ''): HTMLButtonElement {
  const made = element('button', className, text)
  made.type = 'button'
  made.addEventListener('click', onPress)
  return made
}
