// How the maps reach the parts of their page.

/** The first element of a class; the page has it. */
export const partOf = <T extends HTMLElement>(name: string) => document.querySelector<T>(`.${name}`) as T

/** An element with its class and words. What strangers wrote goes in as text, never as markup. */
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
