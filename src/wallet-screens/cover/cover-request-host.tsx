/*
 * Listens on the window for questions from payments that lack BSV and shows a dialog for one of
 * them at a time. A valid question is acknowledged at once, and the final yes or no follows when
 * the dialog ends or the host unmounts. A question that comes while another is open gets an
 * immediate no. The id of the open question ties these steps together: whoever answers it also
 * clears it, so it gets one final answer.
 */
import { useEffect, useRef, useState } from 'react'
import { pick } from '#common/json.ts'
import type { CoverAnswer } from '#common/types/cover.ts'
import { PayWithAnotherCoin } from './pay-with-another-coin.tsx'

interface OpenAsk {
  id: string
  need: number | null
  what: string
}

/**
 * The host's own listener hears these answers too, and `askIn` drops them because they have no
 * `quenrixCoverAsk`.
 */
const tell = (answer: CoverAnswer) => window.postMessage(answer, '*')

/**
 * Returns null for anything but a well-formed question. A need of 4.2 becomes 5, so rounding never
 * leaves the payment short, while 0, -3, NaN or '5' become null, an unknown amount.
 */
function askIn(data: unknown): OpenAsk | null {
  const id = pick(data, 'quenrixCoverAsk')
  if (typeof id !== 'string' || !/^cover-[0-9a-f]{24}$/.test(id)) return null
  const need = pick(data, 'needSats')
  const what = pick(data, 'what')
  return {
    id,
    need: typeof need === 'number' && need > 0 && Number.isFinite(need) ? Math.ceil(need) : null,
    what: typeof what === 'string' && what ? what.slice(0, 60) : 'this payment',
  }
}

/**
 * If a payment lacks BSV, offers to pay with another coin. Handles one payment at a time, while a wallet is unlocked.
 */
export function CoverRequestHost() {
  const [ask, setAsk] = useState<OpenAsk | null>(null)
  // The listener is set up once and would see only the first render's `ask`. A ref is also current
  // at once, so a second question that arrives before the next render is still turned down.
  const open = useRef<string | null>(null)

  const end = (covered: boolean) => {
    if (open.current === null) return
    tell({ quenrixCover: open.current, covered })
    open.current = null
    setAsk(null)
  }

  useEffect(() => {
    const hear = ({ source, data }: MessageEvent<unknown>) => {
      const asked = source === window ? askIn(data) : null
      if (!asked) return
      if (open.current !== null) {
        tell({ quenrixCover: asked.id, covered: false })
        return
      }
      open.current = asked.id
      tell({ quenrixCover: asked.id, ack: true })
      setAsk(asked)
    }
    window.addEventListener('message', hear)
    return () => {
      window.removeEventListener('message', hear)
      // The wallet was locked. Answer the payment that is waiting for this dialog.
      if (open.current !== null) tell({ quenrixCover: open.current, covered: false })
      // With the id cleared, a late `onDone` from the dialog finds nothing open and posts no
      // second answer.
      open.current = null
    }
  }, [])

  // The key gives each question a fresh dialog, with no state left from the one before.
  return ask && <PayWithAnotherCoin key={ask.id} need={ask.need} what={ask.what} onDone={end} />
}
