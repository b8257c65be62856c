import { useState } from 'react'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { shortBsv } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { worthOf } from '../amounts.ts'
import { ThingTitle } from './thing-title.tsx'
import styles from './things.module.css'

const HIDE_KEY = 'quenrix.things.hide'

export function BalanceThing({ money }: { money: number | null }) {
  const price = useBsvPrice()
  const [isHidden, setHidden] = useState(() => readStored(HIDE_KEY) === '1')
  const turn = () => {
    writeStored(HIDE_KEY, isHidden ? '0' : '1')
    setHidden(!isHidden)
  }
  const worth = money !== null && price ? worthOf(money, price.usd) : 'in every wallet'
  return (
    <>
      <ThingTitle name="You have" />
      <p className={styles.figure}>
        {isHidden && '••••'}
        {!isHidden && (money === null ? '…' : shortBsv(money))}
        {!isHidden && money !== null && <small> BSV</small>}
      </p>
      <p>{isHidden ? 'hidden, for a shared screen' : worth}</p>
      <button type="button" className={styles.corner} onClick={turn}>
        {isHidden ? 'Show' : 'Hide'}
      </button>
    </>
  )
}
