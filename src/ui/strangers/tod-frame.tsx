import { useState } from 'react'
import { quoted } from '#common/texts/quoted.ts'
import type { Tod } from '#people/sites/tods.ts'
import { ASK_SCRIPT } from './page-scripts.ts'
import { scriptTag } from './policies.ts'
import type { Question } from './requests/request.ts'
import { storeOf, todRequests, triedStore } from './requests/tod-requests.ts'
import { StrangersPage } from './strangers-page.tsx'

interface TodFrameProps {
  tod: Tod
  /** Whether the app is only being tried. The values that it has saved are then forgotten when it closes. */
  isDraft?: boolean
  onAsk: (question: Question) => Promise<boolean>
  /** Returns false if there is no such app. */
  onOpenApp: (id: string) => boolean
}

/** Runs a small app. It has no network, and keeps values of its own. */
export function TodFrame({ tod, isDraft = false, onAsk, onOpenApp }: TodFrameProps) {
  const [table] = useState(() => todRequests(isDraft ? triedStore() : storeOf(tod.name), onOpenApp))
  return (
    <StrangersPage
      title={tod.title}
      html={tod.page}
      head={scriptTag(ASK_SCRIPT)}
      asks={{ table, page: { name: quoted(tod.title, 40), address: `tod:${tod.name}` }, ask: onAsk }}
    />
  )
}
