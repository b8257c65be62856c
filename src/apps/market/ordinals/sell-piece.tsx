// Puts a piece of the wallet up for sale. Anybody who pays its price gets it, in one transaction.
import { useEffect, useState } from 'react'
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { amountOf } from '#common/texts/typed-amount.ts'
import type { SellForm } from '#people/market/selling/sell-form.ts'
import { priceUnit, satsText } from '#people/market/texts.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { pieceMap } from '#pieces/facts/meta.ts'
import { pieceDisplayName } from '#pieces/facts/names.ts'
import { listPiece } from '#pieces/listings/sell.ts'
import { Select } from '#ui/controls/field.tsx'
import { NamedChoices } from '#ui/controls/named-choices.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import { piecesRead } from '#ui/reading/no-pieces.tsx'
import { useRead } from '#ui/use-read.ts'
import selling from '../selling/selling.module.css'

/**
 * `outpoint` holds the text made by `outpointKey`, because it serves both as the value of a choice
 * in the form and as the key by which `sellPiece` finds the piece again.
 */
interface OwnPiece {
  outpoint: string
  name: string
  number: number | null
}

/**
 * An empty list alone does not tell whether the wallet is still being read, could not be read or
 * holds nothing, so `read` travels with it and picks the text from `NO_PIECES`.
 */
interface OwnPieces {
  pieces: readonly OwnPiece[]
  read: ReturnType<typeof piecesRead>
}

/**
 * Takes the pieces and the reading status from one wallet state, so that the two can't disagree.
 */
async function readOwnPieces(): Promise<OwnPieces> {
  const wallet = await window.quenrix.wallet.state()
  const pieces = wallet.ordinals.map((piece) => ({
    outpoint: outpointKey(piece.outpoint),
    name: pieceDisplayName(piece, pieceMap(piece)),
    number: piece.mintNumber,
  }))
  return { pieces, read: piecesRead(wallet) }
}

/** The pieces that the wallet lists so far. Of a very large collection, it lists only a part. */
export function useOwnPieces(isWanted: boolean): OwnPieces {
  const [changes, setChanges] = useState(0)
  // The update works from the last count, so the listener can be registered once, with no
  // dependencies, and still count further. The count itself is never shown; it only serves as the
  // version of the read below.
  useEffect(() => listen('quenrix:wallet-changed', () => setChanges((last) => last + 1)), [])
  const { data, state } = useRead(isWanted ? 'pieces' : null, readOwnPieces, { version: changes })
  // Data that is there wins, even if the state is 'failed'. Without data, anything but a failure
  // counts as 'reading', also while the pieces are not wanted.
  return data ?? { pieces: [], read: state === 'failed' ? 'failed' : 'reading' }
}

const NO_PIECES = {
  reading: 'reading your pieces…',
  failed: 'your pieces could not be read just now',
  all: 'your wallets hold no pieces',
}

export const PRICE_UNITS = { sats: 'satoshis', bsv: 'BSV' } as const

/** Lists the piece that the form names; returns what to tell the user. */
export async function sellPiece(
  { outpoint, price, unit }: Pick<SellForm, 'outpoint' | 'price' | 'unit'>,
  pieces: readonly OwnPiece[],
): Promise<string> {
  // Both sides of the comparison have gone through `outpointKey`, so they are written alike.
  const piece = pieces.find((one) => one.outpoint === outpointKey(outpoint.trim()))
  // Also stops a piece that has left the list since it was chosen. This comes before the price is
  // read, so if both are wrong, the user hears about the piece first.
  if (!piece) throw new Failure('invalid', 'Choose the piece to sell.')
  const sats = amountOf(price, priceUnit('BSV', unit), { missing: 'Name its price.' })
  // The text below is returned only after the listing succeeded; a failure goes to the caller
  // instead.
  await listPiece({ ...piece, price: sats })
  return `${piece.name} is for sale for ${satsText(sats)}. It changes hands with the payment, in one transaction: here under Ordinals, or on any 1Sat market. Take it back any time from the Library's For sale.`
}

interface PieceFieldsProps {
  form: SellForm
  own: OwnPieces
  set: (change: Partial<SellForm>) => void
}

export function PieceFields({ form, own: { pieces, read }, set }: PieceFieldsProps) {
  const { outpoint, price, unit } = form
  const first = pieces.length > 0 ? 'choose one of your pieces' : NO_PIECES[read]
  // Adds the number only if the name doesn't already end with it: "Frog" with number 7 becomes
  // "Frog #7", while "Frog #7" stays. The "#" is part of the comparison, so "Frog #17" is not
  // mistaken for number 7.
  const options = pieces.map(({ outpoint: at, name, number }): [string, string] => [
    at,
    number === null || name.endsWith(`#${number}`) ? name : `${name} #${number}`,
  ])
  return (
    <>
      <Select
        label="the piece"
        options={[['', first], ...options]}
        value={outpoint}
        onChange={(next) => set({ outpoint: next, price: '' })}
      />
      <p className="quiet">
        Sold in one transaction with its payment, so neither side has to trust the other. Its price is in satoshis or
        BSV.
      </p>
      <div className={selling.pair}>
        <PriceField
          label="price"
          placeholder="0"
          unit={priceUnit('BSV', unit)}
          value={price}
          onChange={(price) => set({ price })}
        />
        <NamedChoices label="in" options={PRICE_UNITS} value={unit} onChange={(next) => set({ unit: next })} />
      </div>
    </>
  )
}
