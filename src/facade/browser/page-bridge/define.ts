/** Gives the page a name that it can neither change nor take away; one that it has already stays as it is. */
export function define(name: string, value: unknown, enumerable = true): void {
  try {
    Object.defineProperty(window, name, { value, enumerable, writable: false, configurable: false })
  } catch {
    // The page was first.
  }
}
