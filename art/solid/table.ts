// Writes the app's tables of rectangles, one for each sheet.
import { writeFileSync } from 'node:fs'

/** One line for each name, as the formatter wants it. */
export function saveTable(name: string, rows: Readonly<Record<string, readonly number[]>>) {
  const lines = Object.entries(rows).map(([key, numbers]) => `  ${JSON.stringify(key)}: [${numbers.join(', ')}]`)
  writeFileSync(`src/games/pixels/tables/${name}.json`, `{\n${lines.join(',\n')}\n}\n`)
}
