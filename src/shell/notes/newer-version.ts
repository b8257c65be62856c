// Compares versions, which are numbers joined by points.

const partsOf = (version: string): number[] =>
  [0, 1, 2].map((at) => Number.parseInt(version.split('.')[at] ?? '', 10) || 0)

/** Whether version a is newer than b, by its first three numbers: 1.10.0 is newer than 1.9.9. */
export function isNewerVersion(a: string, b: string): boolean {
  const running = partsOf(b)
  const steps = partsOf(a).map((part, at) => part - (running[at] ?? 0))
  return (steps.find((step) => step !== 0) ?? 0) > 0
}
