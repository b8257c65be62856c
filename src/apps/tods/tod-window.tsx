/*
 * Runs an installed small app in its window, or says that it is gone when its entry or its page
 * cannot be found.
 */
import { useState } from 'react'
import { installedTodPage, listInstalledTods, type Tod } from '#people/sites/tods.ts'
import { Empty } from '#ui/empty.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import type { Question } from '#ui/strangers/requests/request.ts'
import { TodFrame } from '#ui/strangers/tod-frame.tsx'

interface TodWindowProps {
  name: string
  onAsk: (question: Question) => Promise<boolean>
  onOpenApp: (id: string) => boolean
}

/**
 * Needs both the entry in the list and the stored page. An empty page still counts; only null
 * means that there is none.
 */
function todOf(name: string): Tod | null {
  const entry = listInstalledTods().find((tod) => tod.name === name)
  const page = installedTodPage(name)
  return entry && page !== null ? { ...entry, page } : null
}

/** The window of an installed small app. */
export default function TodWindow({ name, ...desk }: TodWindowProps) {
  // Read once, when the window opens, so later changes to the installed apps do not restart the
  // running one. A different `name` takes effect only in a newly mounted window.
  const [tod] = useState(() => todOf(name))
  if (tod) return <TodFrame tod={tod} {...desk} />
  return (
    <Page>
      <Empty title="This small app is gone" text="The Den has it, if it was ever published." />
    </Page>
  )
}
