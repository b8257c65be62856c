import { create } from 'qrcode'

let last: { text: string; rows: boolean[][] } | null = null

/**
 * Returns a text as a code to scan, in rows; true is dark. Keeps the newest code, because every frame draws it again.
 */
export function codeRows(text: string): readonly (readonly boolean[])[] {
  if (last?.text === text) return last.rows
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules
  const rows = Array.from({ length: size }, (_, y) =>
    Array.from({ length: size }, (_, x) => Boolean(data[y * size + x])),
  )
  last = { text, rows }
  return rows
}
