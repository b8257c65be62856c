import { hashUtf16 } from '#common/seeded.ts'

const PATTERNS: readonly ((base: string, first: string) => string)[] = [
  (base) => `Republic of ${base}`,
  (_, first) => `${first} Union`,
  (base) => `Commonwealth of ${base}`,
  (base) => `Free State of ${base}`,
  (_, first) => `${first}ia`,
  (_, first) => `United ${first} Lands`,
  (base) => `Kingdom of ${base}`,
  (_, first) => `${first} Federation`,
  (_, first) => `${first} League`,
]
const NAME_MAX = 40

/** Suggests a nation's name, made from the name of its capital. The next `n` gives another idea. */
export function nationNameIdea(cityName: string, n: number): string {
  const base = cityName.trim() || 'the Plains'
  const pattern = PATTERNS[(n + hashUtf16(base)) % PATTERNS.length]
  return pattern?.(base, base.split(' ')[0] ?? base).slice(0, NAME_MAX) ?? base
}

/** Which era of the city builder a calendar year belongs to. */
export const eraOfYear = (year: number | null | undefined): 0 | 1 | 2 | 3 =>
  !year || year < 1910 ? 0 : year < 1950 ? 1 : year < 2000 ? 2 : 3
