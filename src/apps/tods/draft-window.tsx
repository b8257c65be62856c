import { Empty } from '#ui/empty.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import type { Question } from '#ui/strangers/requests/request.ts'
import { TodFrame } from '#ui/strangers/tod-frame.tsx'
import { useTriedDraft } from './drafts.ts'

interface DraftWindowProps {
  name: string
  onAsk: (question: Question) => Promise<boolean>
  onOpenApp: (id: string) => boolean
}

/** A small app from the workshop in a window of its own. It starts again whenever a changed version is tried. */
export default function DraftWindow({ name, ...desk }: DraftWindowProps) {
  const draft = useTriedDraft(name)
  if (draft) return <TodFrame key={draft.page} isDraft tod={draft} {...desk} />
  return (
    <Page>
      <Empty text="The workshop has nothing with this name to try." />
    </Page>
  )
}
