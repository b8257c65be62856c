import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountIn, SATS } from '#common/texts/typed-amount.ts'
import type { ListedPiece } from '#common/types/facade-assets.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { Price } from '#ui/money/price.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { listPieces } from '../listings/sell.ts'
import styles from './bulk.module.css'
import type { BulkDialogProps } from './bulk-send-dialog.tsx'
import { BulkOutcome } from './outcome.tsx'
import {
  BulkDialogFrame,
  BulkProgressBar,
  bulkFeeEstimate,
  inTransactions,
  transactionsFor,
  useBulkProgress,
  useFeeRate,
} from './progress.tsx'

const BYTES_EACH = 780

interface BulkListDialogProps extends BulkDialogProps {
  /** Called with the pieces that are for sale now. */
  onDone?: (listed: ListedPiece[]) => void
}

/** Puts many pieces up for sale, each at the same price. */
export function BulkListDialog({ picked, picture, warning, onClose, onState, onDone }: BulkListDialogProps) {
  const [pieces] = useState(picked)
  const [typed, setTyped] = useState('')
  const count = pieces.length
  const price = Number(amountIn(typed, SATS))
  const isPrice = Number.isSafeInteger(price * count) && price > 0
  const transactions = transactionsFor(count)
  const feePerKb = useFeeRate()
  const [result, setResult] = useState<Awaited<ReturnType<typeof listPieces>> | null>(null)
  const list = useAction(async () => {
    const listed = await listPieces(pieces, price)
    setResult(listed)
    onState(listed.state)
    onDone?.(listed.listed)
  })
  const progress = useBulkProgress(list.busy)

  return (
    <BulkDialogFrame
      title={`List ${groupDigits(count)} for sale`}
      onClose={onClose}
      running={list.busy}
      actions={
        <Buttons>
          <Button wide disabled={list.busy} onClick={onClose}>
            {result ? 'Done' : 'Cancel'}
          </Button>
          {!result && (
            <Button wide kind="main" disabled={list.busy || !isPrice || count === 0} onClick={list.run}>
              {list.busy ? 'Listing…' : `List ${groupDigits(count)}`}
            </Button>
          )}
        </Buttons>
      }
    >
      {result ? (
        <BulkOutcome
          picked={pieces}
          result={result}
          said={`Listed ${groupDigits(result.moved)} at ${groupDigits(price)} sats each, ${inTransactions(result.txids)}; network fee ${groupDigits(result.fee)} sats.`}
          again="list"
          refused="were not listed"
        />
      ) : (
        <>
          {picture}
          {warning}
          <div>
            <AmountField
              label="Price each, in satoshis"
              placeholder="e.g. 100000"
              unit={SATS}
              disabled={list.busy}
              value={typed}
              onChange={setTyped}
            />
            {isPrice && (
              <b className={styles.worth}>
                <Price sats={price} />
                {count > 1 && (
                  <>
                    {' '}
                    each · <Price sats={price * count} /> for all {groupDigits(count)}
                  </>
                )}
              </b>
            )}
          </div>
          <BulkProgressBar p={progress} running={list.busy} />
          <ErrorLine text={list.error} />
          <small className="quiet">
            Anyone can buy them here or on any 1Sat market, and you get 100% of the price. You can take them back in the
            Library, under For sale.
            {transactions > 1 && ` 250 to a transaction: ${groupDigits(transactions)} transactions.`} The network fee is
            about {groupDigits(bulkFeeEstimate(count, BYTES_EACH, feePerKb))} sats.
          </small>
        </>
      )}
    </BulkDialogFrame>
  )
}
