/**
 * Defines a global that the page can neither change nor remove. If the page has already fixed one of that name, it
 * stays.
 */
export function define(name: string, value: unknown, enumerable = true): void {
  try {
    Object.defineProperty(window, name, { value, enumerable, writable: false, configurable: false })
  } catch {
    // The page has already fixed that name.
  }
}
