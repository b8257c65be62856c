// Texts for the founders' page about the assistant's brain.
import { now } from '#common/clock.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { Dash, Mind } from '../core/dash.ts'

export type TextField = 'core' | 'voice' | 'rules'
export type NumberField = 'temperature' | 'maxTokens' | 'k'

export const TEXT_FIELDS: Readonly<Record<TextField, { label: string; hint: string; rows: number }>> = {
  core: { label: 'Who it is', hint: 'The first thing it is told, every time.', rows: 5 },
  voice: { label: 'How it talks', hint: 'Its manner: how loose, how blunt, whether it swears.', rows: 3 },
  rules: { label: 'How it answers', hint: 'What it does with the pages it reads, and what it never does.', rows: 6 },
}

/**
 * The form's slider takes out the texts and `shown` and spreads the rest onto the input. A new
 * property here would reach the input as an attribute too, unless it is taken out there.
 */
interface Slider {
  label: string
  hint: string
  min: number
  max: number
  step: number
  shown: (value: number) => string
}

export const NUMBER_FIELDS: Readonly<Record<NumberField, Slider>> = {
  temperature: {
    label: 'How free its words are',
    hint: 'Low says the likeliest thing; high takes chances.',
    min: 0,
    max: 1.5,
    step: 0.05,
    // Two decimals match the step of 0.05 and hide the rounding errors of binary fractions: 0.1
    // shows as 0.10.
    shown: (value) => value.toFixed(2),
  },
  maxTokens: {
    label: 'Longest answer',
    hint: 'About three words to four tokens.',
    min: 64,
    max: 4096,
    step: 64,
    shown: (value) => `${groupDigits(value)} tokens`,
  },
  k: {
    label: 'Pages it reads',
    hint: 'From Dravo, Quenrix and what it was taught, before each answer. None answers from what it knows.',
    min: 0,
    max: 8,
    step: 1,
    shown: String,
  },
}

/**
 * A field missing from this list would never count as changed, so it could not be saved from the
 * form.
 */
const MIND_FIELDS = ['core', 'voice', 'rules', 'temperature', 'maxTokens', 'k'] as const

/** Returns the fields of the mind that were changed, with their new values. */
export const changesOf = (mind: Mind, edited: Mind): Partial<Mind> =>
  Object.fromEntries(
    MIND_FIELDS.filter((field) => mind[field] !== edited[field]).map((field) => [field, edited[field]]),
  )

/** Unix seconds → "just now", "3 minutes ago". */
export function sinceText(t: number): string {
  // The clock gives milliseconds and `t` is in seconds. A time ahead of this device's clock counts
  // as now.
  const age = Math.max(0, now() / 1000 - t)
  // The limits sit at one and a half units, so rounding never gives 1 and no singular is needed:
  // 90 seconds gives "2 minutes ago", and 5400 gives "2 hours ago".
  if (age < 90) return 'just now'
  if (age < 5400) return `${Math.round(age / 60)} minutes ago`
  return age < 129_600 ? `${Math.round(age / 3600)} hours ago` : `${Math.round(age / 86_400)} days ago`
}

/**
 * Decimal gigabytes: 4,700,000,000 bytes gives "4.7 GB".
 */
const gigabytes = (bytes: number): string => `${(bytes / 1e9).toFixed(1)} GB`

/** Says how the brain is running, or why it isn't. */
export function runningText({ live, configured }: Pick<Dash, 'live' | 'configured'>): string {
  // Covers both a missing `live` and one that is not ok; `configured` picks the reason.
  if (!live?.ok) {
    const why = configured ? 'Not answering right now.' : 'Not running yet: it needs its graphics computer.'
    return `${why} Changes made here wait for it.`
  }
  const { brain, lora, gpu, busy, waiting, parallel, served } = live
  // Size and adapter are left out when absent, so the joined list has no empty places.
  const what = [
    `Up: ${brain.name ?? brain.file ?? 'its brain'}`,
    ...(brain.size ? [gigabytes(brain.size)] : []),
    ...(lora ? [`trained adapter ${lora}`] : []),
  ]
  return (
    `${what.join(', ')} on ${gpu ? `the graphics card (${gpu})` : 'the processor'}. ` +
    `${busy} answering, ${waiting} waiting, ${parallel} at once, ${groupDigits(served)} served since it started.`
  )
}
