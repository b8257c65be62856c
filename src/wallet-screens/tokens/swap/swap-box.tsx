import type { ReactNode } from 'react'
import { picUrl } from '#people/pictures/references.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import styles from './swap.module.css'
import type { SwapToken } from './use-swap-token.ts'

interface SwapBoxProps {
  title: string
  mark: ReactNode
  /** The line under it; its place is kept while there is none. */
  note: ReactNode
  children: ReactNode
}

/** One half of a swap: what goes, or what comes. */
export function SwapBox({ title, mark, note, children }: SwapBoxProps) {
  return (
    <section aria-label={title} className={styles.box}>
      <h2>{title}</h2>
      <div className={styles.row}>
        {mark && <span className={styles.mark}>{mark}</span>}
        {children}
      </div>
      <p>{note}</p>
    </section>
  )
}

export function TokenMark({ token: { sym, held } }: { token: SwapToken }) {
  if (!sym) return 'Pick a token'
  return (
    <>
      <CoinMark src={picUrl(held?.icon)} letter={sym} />${sym}
    </>
  )
}
