/*
 * Asks before a device file is put on chain, showing its size and estimated fee, and shows the
 * progress while that runs.
 */
import { useState } from 'react'
import { formatBytes } from '#common/texts/file-size.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { inscribeMedia } from '#pieces/media/inscribe-media.ts'
import { localMediaFile, type MediaItem } from '#pieces/media/media-items.ts'
import { mediaInscriptionFee } from '#pieces/media/put-on-chain.ts'
import { Ask } from '#ui/dialogs/ask.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'

interface KeepOnChainProps {
  item: MediaItem
  onKept: (item: MediaItem) => void
  onClose: () => void
}

/** Asks whether to put a file of this device on chain, and then does so. */
export function KeepOnChain({ item, onKept, onClose }: KeepOnChainProps) {
  // The latest progress text from `inscribeMedia`, shown only while the action is busy.
  const [step, setStep] = useState('')
  // Until the rate has been read, the fee is worked out with 0.
  const rate = useRead('rate', () => window.quenrix.wallet.feeRate())
  const size = item.size ?? 0
  // The order matters: the item is reported as kept only after `inscribeMedia` has finished. If
  // that fails, neither callback runs, so the dialog stays open and the file isn't marked.
  const keep = useAction(async () => {
    const file = localMediaFile(item.key)
    if (!file) return
    await inscribeMedia(file, { name: item.name, scope: 'public' }, setStep)
    onKept(item)
    onClose()
  })
  return (
    <Ask
      question={`Put “${item.name}” on chain?`}
      line={keep.busy ? step : 'It is yours to keep, send or sell there, and anybody can play it.'}
      facts={{
        Size: formatBytes(size),
        'Network fee': `${groupDigits(mediaInscriptionFee(size, rate.data ?? 0))} sats`,
      }}
      yes="Put it on chain"
      busy={keep.busy}
      error={keep.error}
      onYes={keep.run}
      onClose={onClose}
    />
  )
}
