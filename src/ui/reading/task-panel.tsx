/*
 * Turns the wallet's progress events into a reading panel; each event replaces the step before it.
 */
import { useEffect, useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import type { Progress } from '#common/types/facade.ts'
import { ReadingPanel } from './reading-panel.tsx'

interface TaskPanelProps {
  title: string
  hint?: string
}

/** Shows how far the running task has got. */
export function TaskPanel({ title, hint }: TaskPanelProps) {
  const [step, setStep] = useState<Progress | null>(null)
  // The effect returns what `onProgress` gives back, as its cleanup. A 'done' event clears the
  // step, so the panel falls back to zero counts and "Starting".
  useEffect(() => window.quenrix.onProgress((told) => setStep(told.phase === 'done' ? null : told)), [])
  return (
    <ReadingPanel
      title={title}
      done={step?.done ?? 0}
      total={step?.total ?? 0}
      detail={step ? stepText(step) : undefined}
      hint={hint}
    />
  )
}

/** "Checking BIP44 Bitcoin SV · 40 checked, 3 in use". */
export function stepText(step: Progress): string {
  if (step.phase === 'locate') return `${groupDigits(step.done)} of ${groupDigits(step.total)} addresses compared`
  // `ReadingPanel` shows "Starting" for an empty text.
  if (!('message' in step)) return ''
  const { message, templateId, scanned, found } = step
  return templateId && scanned > 0
    ? `${message} · ${groupDigits(scanned)} checked, ${groupDigits(found)} in use`
    : message
}
