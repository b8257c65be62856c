// Says in a sentence which mode a nation is in.
import type { Nation, NationMode } from '#games/nations/nation.ts'

const MODE_WORDS: Readonly<Record<NationMode, string>> = {
  peace: 'Peaceful',
  geo: 'Geopolitics',
  hard: 'party mode',
}

/** Unix seconds → "Thu 21:40", as the device writes it. */
const formatPeaceTime = (seconds: number): string =>
  new Date(seconds * 1_000).toLocaleString(undefined, { weekday: 'short', hour: 'numeric', minute: '2-digit' })

/**
 * A planned change goes first, whatever the mode: `hard` with both `peaceAt` and `stepsTo` set to
 * `geo` gives "In party mode until Thu 21:40, then Geopolitics". If either is missing, the mode
 * alone decides.
 */
export function modeLine({
  mode,
  chosen,
  peaceAt,
  stepsTo,
}: Pick<Nation, 'mode' | 'chosen' | 'peaceAt' | 'stepsTo'>): string {
  if (peaceAt && stepsTo) return `In ${MODE_WORDS[mode]} until ${formatPeaceTime(peaceAt)}, then ${MODE_WORDS[stepsTo]}`
  if (mode === 'hard') return 'In party mode: a raid won on one of your cities takes its deed'
  if (mode === 'peace') return 'Peaceful: nobody can raid your cities'
  // Only `geo` is left here. A nation that chose party mode stays in it until party mode opens.
  return chosen === 'hard'
    ? 'Party mode chosen; until it opens, in Geopolitics: your cities raid and can be raided'
    : 'In Geopolitics: your cities raid and can be raided'
}
