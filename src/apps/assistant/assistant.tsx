// Oramel, the assistant: the user asks, and reads the answer as it arrives. Founders have a second page, for the
// assistant's mind.
import { useState } from 'react'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Talk } from './talk/talk.tsx'
import { useAssistant } from './use-assistant.ts'

const Brain = lazyScreen(() => import('./brain/brain.tsx'))
const PLACES = { talk: 'Talk', brain: 'Brain' }

export default function Assistant() {
  const state = useAssistant()
  const [place, setPlace] = useState<keyof typeof PLACES>('talk')
  const isFounder = state.founder !== null
  return (
    <>
      <AppTop
        title="Oramel"
        tabs={isFounder ? <Tabs label="Oramel" options={PLACES} value={place} onChange={setPlace} /> : undefined}
      />
      {isFounder && place === 'brain' ? <Brain /> : <Talk state={state} />}
    </>
  )
}
