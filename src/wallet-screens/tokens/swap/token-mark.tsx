import { picUrl, quietPicture } from '#people/pictures/references.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import type { SwapToken } from './use-swap-token.ts'

export function TokenMark({ token: { sym, held } }: { token: SwapToken }) {
  if (!sym) return 'Pick a token'
  return (
    <>
      <CoinMark src={quietPicture(picUrl(held?.icon))} letter={sym} />${sym}
    </>
  )
}
