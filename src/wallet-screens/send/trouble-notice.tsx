import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import { bringIntoSight } from '#ui/page/into-sight.ts'
import type { Trouble } from './trouble.ts'

/** Says what went wrong with a payment: amber while it may have gone out, red only when it certainly failed. */
export const TroubleNotice = ({ trouble: { title, text, details, unsure } }: { trouble: Trouble }) => (
  <div ref={bringIntoSight}>
    <Notice tone={unsure ? 'warn' : 'bad'} title={title} {...(unsure && { sign: 'off' as const })}>
      {title ? <p>{text}</p> : text}
      {details && <Details>{details}</Details>}
    </Notice>
  </div>
)
