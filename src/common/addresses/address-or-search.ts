const WEB_ADDRESS = /^https?:\/\//i
const HOST = /^([a-z0-9-]+\.)+[a-z0-9-]+(:\d+)?([/?#]\S*)?$/i

/** Returns the web address that somebody typed; for any other words, the address of a search for them. */
export function addressOrSearch(typed: string): string {
  const text = typed.trim()
  if (WEB_ADDRESS.test(text)) return text
  return HOST.test(text) ? `https://${text}` : `https://duckduckgo.com/?q=${encodeURIComponent(text)}`
}
