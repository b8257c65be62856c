// Folds runs of similar lines into one line with a count.

import { groupDigits } from '#common/texts/numbers.ts'
import type { ActivityEntry } from '#common/types/activity.ts'

type FoldKey = NonNullable<ActivityEntry['fold']>

const FOLD_PARTS_MAX = 300

/** Fewer lines than this stay as they are. */
const leastToFold = (key: FoldKey): number => (key.startsWith('rec:') ? 5 : 2)

const partsOf = (line: ActivityEntry): readonly ActivityEntry[] =>
  line.parts && (line.count ?? 1) > 1 ? line.parts : [line]

const belongTogether = (a: ActivityEntry, b: ActivityEntry): boolean =>
  b.fold !== undefined && a.fold === b.fold && (b.fold !== 'small-in' || (a.time === null) === (b.time === null))

function join(run: ActivityEntry, line: ActivityEntry): ActivityEntry {
  const parts = [...partsOf(run), ...partsOf(line)]
  const times = [run.since, line.since, ...parts.map(({ time }) => time)].filter((time) => typeof time === 'number')
  return {
    ...run,
    count: (run.count ?? 1) + (line.count ?? 1),
    delta: run.delta + line.delta,
    sent: run.sent + line.sent,
    received: run.received + line.received,
    parts: parts.slice(0, FOLD_PARTS_MAX),
    ...(run.unpriced || line.unpriced ? { unpriced: true } : {}),
    ...(times.length > 0 ? { since: Math.min(...times) } : {}),
  }
}

/** The three most frequent details of the parts: `"moon", "sun", "sea" and more`. null if they have none. */
function commonDetails(parts: readonly ActivityEntry[]): string | null {
  const counts = new Map<string, number>()
  for (const { detail } of parts) if (detail) counts.set(detail, (counts.get(detail) ?? 0) + 1)
  const details = [...counts].sort(([, a], [, b]) => b - a).map(([detail]) => detail)
  return details.slice(0, 3).join(', ') + (details.length > 3 ? ' and more' : '') || null
}

/** The words that all parts have in common; null if they differ, or if they only say "Received". */
function commonWords(parts: readonly ActivityEntry[]): string | null {
  const [what = 'Received', ...others] = new Set(parts.map((part) => part.what || 'Received'))
  return others.length === 0 && what !== 'Received' ? what : null
}

/** A folded line in words. */
function describeFold({ fold, count = 1, parts = [] }: ActivityEntry): { what: string; detail: string | null } {
  const n = groupDigits(count)
  switch (fold) {
    case 'click-in':
      return { what: `${n} clicks paid you`, detail: commonDetails(parts) }
    case 'click-own':
      return { what: `You clicked ${n} times`, detail: commonDetails(parts) }
    case 'small-in':
      return { what: `${n} small payments in`, detail: commonWords(parts) }
    case 'tiny-self':
      return { what: `${n} small moves within the wallet`, detail: null }
    default:
      return { what: `${parts[0]?.what || 'A record'}, ${n} times`, detail: null }
  }
}

function finish(run: ActivityEntry): ActivityEntry | ActivityEntry[] {
  if (!run.fold) return run
  if ((run.count ?? 1) < leastToFold(run.fold)) return partsOf(run).map(({ count, parts, ...line }) => line)
  const { detail: _first, ...folded } = run
  const { what, detail } = describeFold(run)
  return { ...folded, what, ...(detail ? { detail } : {}), ...(run.fold === 'small-in' ? { small: true } : {}) }
}

/** The lines, in display order, with runs of similar lines folded into one line each. Short runs stay as they are. */
export function foldActivity(lines: readonly ActivityEntry[]): ActivityEntry[] {
  const runs: ActivityEntry[] = []
  for (const line of lines) {
    const run = runs.at(-1)
    if (run && belongTogether(run, line)) runs[runs.length - 1] = join(run, line)
    else runs.push(line)
  }
  return runs.flatMap(finish)
}
