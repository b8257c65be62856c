type Fill = (bytes: Uint8Array<ArrayBuffer>) => void

const secure: Fill = (bytes) => {
  crypto.getRandomValues(bytes)
}
let fill: Fill = secure

/** Replaces the source of random numbers in tests. The returned function restores the real one. */
export function useRandom(source: Fill): () => void {
  fill = source
  return () => {
    fill = secure
  }
}

/** Random bytes fit for keys. */
export function randomBytes(length: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(length)
  fill(bytes)
  return bytes
}

/** A random UUID, version 4. */
export function newId(): string {
  const bytes = randomBytes(16)
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return [hex.slice(0, 8), hex.slice(8, 12), hex.slice(12, 16), hex.slice(16, 20), hex.slice(20)].join('-')
}
