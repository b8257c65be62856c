/** Reads a Twetch user number: "#4,242" becomes 4242. Returns null if the text is not a user number. */
export function readUserNumber(typed: string): number | null {
  const digits = typed.replace(/[#,\s]/g, '')
  const number = /^\d+$/.test(digits) ? Number(digits) : 0
  return number > 0 && Number.isSafeInteger(number) ? number : null
}
