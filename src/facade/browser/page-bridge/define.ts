/**
 * Defines a global that the page can neither change nor remove. If the page has already fixed a global of that name,
 * the page's own stays.
 */
export function define(name: string, value: unknown, enumerable = true): void {
  try {
    Object.defineProperty(window, name, { value, enumerable, writable: false, configurable: false })
  } catch {
    // The page has already fixed that name.
  }
}
