/**
 * Reads the text in the cafe's address field. Returns an address to open, or what is wrong with the text; null if the
 * field is empty.
 */
export function typedSite(typed: string): { open: string; title: string } | { wrong: string } | null {
  const text = typed.trim()
  if (!text) return null
  // The app's browser knows where a name on chain leads.
  if (/^[a-z0-9-]+\.vyk$/i.test(text)) return { open: text, title: text }
  const address = /^[a-z][a-z0-9+.-]*:/i.test(text) ? text : `https://${text}`
  if (!/^https?:/i.test(address)) return { wrong: 'Only web addresses here: https://…' }
  // Chromium turns a space in a host name into "%20".
  if (!URL.canParse(address) || new URL(address).hostname.includes('%')) return { wrong: "That isn't an address." }
  const { href, hostname } = new URL(address)
  return { open: href, title: hostname }
}
