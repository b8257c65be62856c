// The form of a new election, and the settings that follow from it.
import { unixNow } from '#common/clock.ts'
import { twoDigits } from '#common/texts/numbers.ts'
import type { Poll } from '../data/poll.ts'
import type { ElectionForm } from '../data/publish.ts'

const DAY = 86_400
const MINUTE = 60
export const ANSWERS_MIN = 2
export const ANSWERS_MAX = 12
export const INVITES_MAX = 100_000
export const DAYS_MAX = 365
const LOGO_MAX = 1_000_000
export const LOGO_TYPES = ['image/png', 'image/jpeg', 'image/jpg', 'image/gif', 'image/webp']

export interface Form {
  question: string
  desc: string
  options: readonly { label: string; about: string }[]
  multi: boolean
  max: number
  who: ElectionForm['who']
  invites: number
  mode: Poll['mode']
  /** Local date and time, in the format of its field; "" to open at once. */
  opensAt: string
  closeMode: 'days' | 'at'
  days: number
  closesAt: string
  orgName: string
  logo: File | null
  onMorvik: boolean
}

const NO_ANSWER = { label: '', about: '' }

export const NEW_FORM: Form = {
  question: '',
  desc: '',
  options: [NO_ANSWER, NO_ANSWER],
  multi: false,
  max: 2,
  who: 'anyone',
  invites: 50,
  mode: 'encrypted',
  opensAt: '',
  closeMode: 'days',
  days: 3,
  closesAt: '',
  orgName: '',
  logo: null,
  onMorvik: true,
}

/** Unix seconds as local time, for a date-time field: "2026-05-01T09:30". */
export function localText(time: number): string {
  const date = new Date(time * 1000)
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-')
  return `${day}T${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

const timeOf = (local: string): number => (local ? Math.floor(new Date(local).getTime() / 1000) || 0 : 0)

/** Keeps a typed number within its bounds. Anything that is not a number counts as the lowest one. */
export const within = (typed: string, least: number, most: number): number =>
  Math.min(most, Math.max(least, Math.trunc(Number(typed)) || least))

interface Settled {
  answers: { label: string; about: string }[]
  /**
   * How secret the votes will be. That may differ from what was chosen: invited people always vote by secret ballot
   * ("encrypted"), and if voters may choose several answers, a secret ballot becomes "sealed".
   */
  mode: Poll['mode']
  opens: number
  closes: number
}

export function settled(form: Form, now = unixNow()): Settled {
  const answers = form.options
    .map(({ label, about }) => ({ label: label.trim(), about: about.trim() }))
    .filter(({ label }) => label)
  const opens = timeOf(form.opensAt)
  const closes = form.closeMode === 'at' ? timeOf(form.closesAt) : (opens || now) + Math.max(1, form.days) * DAY
  const mode = form.who === 'invite' ? 'encrypted' : form.multi && form.mode === 'encrypted' ? 'sealed' : form.mode
  return { answers, mode, opens, closes }
}

interface Step {
  name: string
  title: string
  /** What is missing; null if the user can go on. */
  missing: (form: Form, now?: number) => string | null
}

const nothing = () => null

export const STEPS: readonly Step[] = [
  {
    name: 'Question',
    title: 'What are you asking?',
    missing: (form) => {
      const labels = settled(form).answers.map(({ label }) => label.toLowerCase())
      const fits = form.question.trim().length >= 3 && labels.length >= 2 && new Set(labels).size === labels.length
      return fits ? null : 'A question, and at least two different answers.'
    },
  },
  {
    name: 'Voters',
    title: 'Who can vote?',
    missing: ({ who, invites }) =>
      who !== 'invite' || (invites >= 1 && invites <= INVITES_MAX) ? null : 'From 1 to 100,000 invitations.',
  },
  { name: 'Secrecy', title: 'How secret is a vote?', missing: nothing },
  {
    name: 'When',
    title: 'When can people vote?',
    missing: (form, now = unixNow()) => {
      const { opens, closes } = settled(form, now)
      const fits = closes > (opens || now) + MINUTE && (opens === 0 || opens > now - MINUTE)
      return fits ? null : 'It has to close after it opens, and open from now on.'
    },
  },
  {
    name: 'Look',
    title: 'Who is asking?',
    missing: ({ logo }) =>
      !logo || (logo.size <= LOGO_MAX && LOGO_TYPES.includes(logo.type))
        ? null
        : 'A logo is a PNG, JPEG, GIF or WebP picture of 1 MB or less.',
  },
  { name: 'Review', title: 'How it looks to a voter', missing: nothing },
]

/** The first step where something is missing; if nothing is, the number of steps. */
export const reached = (form: Form): number => {
  const first = STEPS.findIndex(({ missing }) => missing(form))
  return first < 0 ? STEPS.length : first
}

/** The poll as a voter would see it. */
export function previewOf(form: Form, now = unixNow()): Poll {
  const { answers, mode, opens, closes } = settled(form, now)
  const labels = answers.map(({ label }) => label)
  const desc = form.desc.trim()
  const name = form.orgName.trim()
  return {
    txid: 'preview',
    question: form.question.trim() || 'Your question',
    votes: 0,
    ledger: [],
    options: labels.length > 0 ? labels : ['First answer', 'Second answer'],
    ...(answers.some(({ about }) => about) && { about: answers.map(({ about }) => about) }),
    ...(desc && { desc }),
    ...(name && { org: { name } }),
    kind: form.multi ? 'multi' : 'single',
    max: form.multi ? Math.min(form.max, Math.max(2, labels.length)) : 1,
    mode,
    who: form.who,
    closes,
    status: opens > now ? 'scheduled' : 'open',
    ...(opens > 0 && { opens }),
    ...(form.who === 'invite' && { invited: form.invites }),
  }
}

/** The election that the form describes, ready to be published. */
export const electionOf = (form: Form): ElectionForm => ({ ...form, ...settled(form) })
