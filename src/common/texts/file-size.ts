const KB = 1024
const MB = KB * KB

/** The size of a file: 1,536 → "1.5 KB", 1 → "1 bytes"; nothing for an unknown one. */
export function formatBytes(size: number | null | undefined): string {
  if (size === null || size === undefined) return ''
  if (size < KB) return `${size} bytes`
  if (size < MB) return `${(size / KB).toFixed(size < 10 * KB ? 1 : 0)} KB`
  return `${(size / MB).toFixed(1)} MB`
}
