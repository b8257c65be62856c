// Crask: earns money for this wallet with computers that keep the network's records, answer for its assistant, or mine
// in its pool.
import { useEffect, useState } from 'react'
import { every } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { AnswerNodePanel } from './answer-node.tsx'
import { CraskMark } from './crask-mark.tsx'
import { Mining } from './mining.tsx'
import styles from './node.module.css'
import { NodeNeeds } from './node-needs.tsx'
import { type Miner, type Pool, payoutAddress, readMiner, readPool } from './pool.ts'
import { StorageNodePanel } from './storage-node.tsx'
import { poolText } from './texts.ts'

/**
 * The tab is kept under this key, with a key of PLACES as its value, so renaming either loses the
 * remembered tab.
 */
const TAB = 'crask.tab'
const POLL_MS = 30_000
const PLACES = { node: 'Run a node', mine: 'Mine' }

/**
 * Holds the tab, the payout address and the pool's figures for both places. The figures are read
 * on either tab, so they may already be there when the user changes to mining.
 */
export default function Crask() {
  // Anything stored other than "mine", including nothing at all, opens the node tab.
  const [place, setPlace] = useState<keyof typeof PLACES>(readStored(TAB) === 'mine' ? 'mine' : 'node')
  const payTo = usePayoutAddress()
  // The address is empty in the first render. The pool is read anyway, and the machines follow
  // once the address is known.
  const { pool, miner, failed } = usePool(payTo)
  const { text, isOpen } = poolText(pool, failed)
  const go = (next: keyof typeof PLACES) => {
    setPlace(next)
    writeStored(TAB, next)
  }
  return (
    <>
      <AppTop title="Crask" />
      <Page>
        <header className={styles.head}>
          <CraskMark size={48} />
          <div>
            <small>the network's computers, paid to this wallet</small>
            {place === 'mine' && <small className={isOpen ? styles.good : undefined}>{text}</small>}
          </div>
          <div className={styles.places}>
            <Tabs label="What to do" options={PLACES} value={place} onChange={go} />
          </div>
          {place === 'mine' && (
            <small>
              Only BSV mining machines (SHA-256 ASICs), pointed at the network's pool. Paid for the work they do.
            </small>
          )}
        </header>
        {place === 'node' ? (
          <div className={styles.pair}>
            <StorageNodePanel payTo={payTo} />
            <div className={styles.section}>
              <AnswerNodePanel payTo={payTo} />
              <NodeNeeds />
            </div>
          </div>
        ) : (
          <Mining pool={pool} miner={miner} failed={failed} payTo={payTo} />
        )}
      </Page>
    </>
  )
}

/**
 * Gives an empty text until the address has been found, which the panels have to allow for.
 */
function usePayoutAddress(): string {
  const [address, setAddress] = useState('')
  useEffect(() => {
    // The address may arrive after the page has closed; the flag then keeps it from being set.
    let here = true
    void payoutAddress().then((found) => here && setAddress(found))
    return () => {
      here = false
    }
  }, [])
  return address
}

/**
 * The pool and the user's machines, read every half minute. If there is no answer, the last good figures stay. `failed`
 * is set if either could not be read.
 */
function usePool(address: string): { pool: Pool | null; miner: Miner | null; failed: boolean } {
  const [pool, setPool] = useState<Pool | null>(null)
  const [miner, setMiner] = useState<Miner | null>(null)
  const [failed, setFailed] = useState(false)
  // A new address starts the effect again: the old round is stopped and the pool is read anew, now
  // together with the machines.
  useEffect(() => {
    let here = true
    const look = async () => {
      // A failure becomes null, so the round goes on and still asks for the machines.
      const read = await readPool().catch(() => null)
      // Checked after each wait, because the page may have closed or the address changed
      // meanwhile. Without it, a late answer for the old address could replace the figures of the
      // new one.
      if (!here) return
      // This also clears the failure of the round before. The request for the machines can only
      // set it again, not clear it, so one failed half is enough.
      setFailed(read === null)
      if (read) setPool(read)
      // Without an address there is nothing to ask for, and that doesn't count as a failure.
      const own = address ? await readMiner(address).catch(() => null) : null
      if (!here) return
      if (own) setMiner(own)
      else if (address) setFailed(true)
    }
    void look()
    const stop = every(POLL_MS, look)
    return () => {
      here = false
      stop()
    }
  }, [address])
  return { pool, miner, failed }
}
