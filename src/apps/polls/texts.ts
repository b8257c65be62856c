// The texts on the polls' screens, worked out from a poll.
import { unixNow } from '#common/clock.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { contentUrl, pictureUrlOf } from '#people/pictures/references.ts'
import { type Poll, takesSeveral } from './data/poll.ts'

const MINUTE = 60
const HOUR = 3600
const DAY = 86_400

/** "in 2 days", "tomorrow", "5 minutes ago". */
export function relativeText(time: number, now = unixNow()): string {
  const away = Math.abs(time - now)
  const [count, unit] =
    away < HOUR
      ? ([Math.max(1, Math.round(away / MINUTE)), 'minute'] as const)
      : away < DAY
        ? ([Math.round(away / HOUR), 'hour'] as const)
        : ([Math.round(away / DAY), 'day'] as const)
  return new Intl.RelativeTimeFormat(undefined, { numeric: 'auto' }).format(time < now ? -count : count, unit)
}

export const dateText = (time: number): string =>
  new Date(time * 1000).toLocaleString(undefined, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })

export interface Chip {
  text: string
  tone?: 'good' | 'warn'
  sign?: 'lock' | 'seal' | 'eye' | 'mail'
}

export function statusChip({ status, opens, closes }: Poll): Chip {
  if (status === 'scheduled') return { tone: 'warn', text: opens ? `Opens ${relativeText(opens)}` : 'Opens soon' }
  if (status === 'open') return { tone: 'good', text: closes ? `Open · closes ${relativeText(closes)}` : 'Open' }
  return { text: closes ? `Closed ${dateText(closes)}` : 'Closed' }
}

const MODES: Readonly<Record<Poll['mode'], Chip>> = {
  encrypted: { sign: 'lock', text: 'Secret ballot' },
  sealed: { sign: 'seal', text: 'Sealed until it closes' },
  open: { sign: 'eye', text: 'Public votes' },
}

function whoChip({ who, invited = 0, board = '' }: Poll): Chip {
  if (who === 'invite') return { sign: 'mail', text: `By invitation · ${groupDigits(invited)}` }
  if (who === 'numbers') return { text: 'Number holders' }
  if (who === 'board') return { text: `/${board}/ members` }
  return { text: who === 'flag' ? 'Flag holders' : 'Anybody with Quenrix' }
}

export const chipsOf = (poll: Poll): Chip[] => [
  MODES[poll.mode],
  whoChip(poll),
  ...(takesSeveral(poll) ? [{ text: `Up to ${poll.max ?? poll.options.length} answers` }] : []),
]

/** Who asks, for the list: the organisation, "You", the person's name or number, or "Someone". */
export const listNameOf = (poll: Poll, me: string | null): string =>
  poll.org?.name || (me && me === poll.author ? 'You' : personName(poll) || 'Someone')

const personName = ({ asker }: Poll): string => asker?.name || (asker?.number === undefined ? '' : `#${asker.number}`)

/** Who asks, and a line about them, for the poll's own page. */
export function askerOf(poll: Poll, me: string | null): { name: string; line: string } {
  const { org, asker, author } = poll
  const number = asker?.number
  const name = org?.name || personName(poll) || 'Someone on Quenrix'
  if (me && me === author) return { name, line: 'asked by you' }
  if (org?.name) return { name, line: number === undefined ? 'asks' : `asked by #${number}` }
  return { name, line: asker?.name && number !== undefined ? `#${number}` : 'asks' }
}

/** The URL of an organisation's logo, which is on chain; null if there is none, or its reference is not valid. */
export const logoOf = ({ org }: Pick<Poll, 'org'>): string | null =>
  org?.logo ? (org.logo.startsWith('b://') ? pictureUrlOf(org.logo) : contentUrl(org.logo)) : null

interface Result {
  answer: string
  count: number
  percent: number
  /** The length of the answer's bar, as a fraction of the leading answer's. */
  length: number
  leads: boolean
}

interface Results {
  results: Result[]
  total: number
  tied: boolean
  /** Whether the winner is certain: voting has closed, and votes that are still sealed can't change who won. */
  decided: boolean
}

export function resultsOf(poll: Poll): Results {
  const counts = poll.options.map((_, at) => poll.counts?.[at] ?? 0)
  const top = Math.max(0, ...counts)
  const total = takesSeveral(poll) ? (poll.voters ?? 0) : counts.reduce((sum, count) => sum + count, 0)
  const results = poll.options.map((answer, at) => {
    const count = counts[at] ?? 0
    return {
      answer,
      count,
      percent: total > 0 ? Math.round((1000 * count) / total) / 10 : 0,
      length: total > 0 && top > 0 ? count / top : 0,
      leads: top > 0 && count === top,
    }
  })
  const [first = 0, second = 0] = counts.toSorted((a, b) => b - a)
  const sealed = poll.mode === 'sealed' ? poll.ledger.filter(({ revealed }) => !revealed).length : 0
  return {
    results,
    total,
    tied: results.filter(({ leads }) => leads).length > 1,
    decided: poll.status === 'closed' && (sealed === 0 || first - second > sealed),
  }
}

/**
 * Whether there is a result to show. Public votes: always. Sealed votes: after the close, if one is revealed or nobody
 * voted. Secret ballots: once the trustees have opened the total.
 */
export function hasResults({ mode, final, status, votes, counts = [] }: Poll): boolean {
  if (mode === 'open') return true
  if (mode === 'encrypted') return final === true
  return status === 'closed' && (votes === 0 || counts.some((count) => count > 0))
}

/** The last line of a poll in the list, and how full its bar is, if it has one. */
export function footOf(poll: Poll): { text: string; bar?: number } {
  const { results, total, tied, decided } = resultsOf(poll)
  const leader = results.find(({ leads }) => leads)
  if (hasResults(poll) && total > 0 && leader) {
    const percent = Math.round((100 * leader.count) / total)
    const text = tied ? `A tie at ${percent}%` : `${leader.answer} ${decided ? 'won' : 'leads'} · ${percent}%`
    return { text, bar: leader.count / total }
  }
  const { votes, invited = 0, mode } = poll
  if (poll.who === 'invite') {
    const text = `${groupDigits(votes)} of ${groupDigits(invited)} invited have voted`
    return { text, bar: invited > 0 ? votes / invited : 0 }
  }
  const what = mode === 'encrypted' ? 'secret ballot' : 'vote'
  const later = mode !== 'open' && poll.status !== 'closed' ? ' · counted when it closes' : ''
  return { text: `${counted(votes, what)}${later}` }
}
