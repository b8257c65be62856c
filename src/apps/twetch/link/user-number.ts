/** "#4,242" → 4242; null if it is not a Twetch user number. */
export function readUserNumber(typed: string): number | null {
  const digits = typed.replace(/[#,\s]/g, '')
  const number = /^\d+$/.test(digits) ? Number(digits) : 0
  return number > 0 && Number.isSafeInteger(number) ? number : null
}
