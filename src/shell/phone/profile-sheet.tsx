import { useEffect, useState } from 'react'
import { loadFaces } from '#people/faces.ts'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { PlacedScreen } from './placed-screen.tsx'
import type { Shell } from './shell.ts'

const HALVES = { profile: 'Picture & name', names: '$handle, paymail & domains' } as const
type Half = keyof typeof HALVES

/** Lets the user change how other people see them: their picture and name, and the names that they own. */
export function ProfileSheet({ shell, start }: { shell: Shell; start: string | undefined }) {
  const [half, setHalf] = useState<Half>(start === 'names' ? 'names' : 'profile')
  // Read the pictures again when the sheet is closed, so that the header shows the new one.
  useEffect(() => () => void loadFaces(true), [])
  return (
    <TaskDialog title="Your profile" onClose={shell.close}>
      <Tabs small label="Part of your profile" options={HALVES} value={half} onChange={setHalf} />
      <PlacedScreen key={half} at={half} shell={shell} />
    </TaskDialog>
  )
}
