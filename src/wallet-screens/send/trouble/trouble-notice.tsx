import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import { bringIntoSight } from '#ui/page/into-sight.ts'
import type { Trouble } from './trouble.ts'

/** Shows why a payment failed. Red if nothing was paid, amber if the payment may have gone out. */
export const TroubleNotice = ({ trouble: { title, text, details, unsure } }: { trouble: Trouble }) => (
  <div ref={bringIntoSight}>
    <Notice tone={unsure ? 'warn' : 'bad'} title={title} {...(unsure && { sign: 'off' as const })}>
      {title ? <p>{text}</p> : text}
      {details && <Details>{details}</Details>}
    </Notice>
  </div>
)
