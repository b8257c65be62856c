import { isBorrowedName } from '#chains/catalogue/borrowed-name.ts'
import type { HeldToken } from '#common/types/coins.ts'
import { picUrl, quietPicture } from '#people/pictures/references.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import type { SwapToken } from './use-swap-token.ts'

interface TokenPictureProps {
  sym: string
  icon: HeldToken['icon']
  size?: number
}

/** A token's picture. A token with the name of a well-known coin gets a "?": it may have that coin's picture, too. */
export const TokenPicture = ({ sym, icon, size = 28 }: TokenPictureProps) =>
  isBorrowedName(sym) ? (
    <CoinMark letter="?" size={size} />
  ) : (
    <CoinMark src={quietPicture(picUrl(icon))} letter={sym} size={size} />
  )

export function TokenMark({ token: { sym, held } }: { token: SwapToken }) {
  if (!sym) return 'Pick a token'
  return (
    <>
      <TokenPicture sym={sym} icon={held?.icon} />${sym}
    </>
  )
}
