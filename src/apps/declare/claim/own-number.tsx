// Finds out which network number the user holds, and says what to do without one. Only people with a number can vote.

import { useEffect, useState } from 'react'
import { openApp } from '#common/open-app.ts'
import { onSignerChange } from '#people/signer.ts'
import { Button } from '#ui/controls/button.tsx'
import { Card } from '#ui/lists/card.tsx'
import { type OwnNumber, readNumber } from '../claims.ts'
import styles from '../declare.module.css'

const UNKNOWN: OwnNumber = { n: undefined, handcash: false }

export function useNumber(): OwnNumber {
  const [number, setNumber] = useState(UNKNOWN)
  useEffect(() => {
    let latest = 0
    const read = async () => {
      const run = ++latest
      // If the network does not answer, the number stays unknown, and the user can still vote.
      setNumber(UNKNOWN)
      const found = await readNumber().catch(() => null)
      if (found && run === latest) setNumber(found)
    }
    void read()
    const stop = onSignerChange(() => void read())
    return () => {
      latest = -1
      stop()
    }
  }, [])
  return number
}

export const NeedNumber = ({ handcash }: { handcash: boolean }) => (
  <Card>
    <h3>Only number holders vote, back or crush on ZEZ.</h3>
    {handcash ? (
      <p className={styles.note}>
        You are voting as your HandCash, which holds no number. Click one of your Quenrix wallets to vote as it.
      </p>
    ) : (
      <>
        <p className={styles.note}>One person, one say. Anyone can still declare, and challenge.</p>
        <Button wide kind="main" onClick={() => openApp('profile')}>
          Get a number
        </Button>
      </>
    )}
  </Card>
)
