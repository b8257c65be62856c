import { useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { count, maybe, record } from '#common/shape.ts'
import { loadModelViewer } from '#pieces/viewers/load-model-viewer.ts'
import { ModelView } from '#pieces/viewers/model-view.tsx'
import { useModel } from '#pieces/viewers/use-model.ts'
import { askReader } from '#reader/answer.ts'
import { useSigner } from '#ui/people/use-people.ts'
import { playUiSound } from '#ui/sounds/ui-sounds.ts'
import { useRead } from '#ui/use-read.ts'
import { ThingTitle } from './thing-title.tsx'
import styles from './things.module.css'

const SPIN_MS = 900
const TURNS = { slow: '50deg', fast: '520deg' }

const CAMERA = {
  exposure: '1.1',
  'shadow-intensity': '0',
  'camera-orbit': '0deg 82deg auto',
  'auto-rotate-delay': '0',
  'disable-zoom': '',
  'disable-pan': '',
  'disable-tap': '',
}

const Answer = record({ profile: maybe(record({ handle: maybe(count) })) })

/** The user's number; null if they have none. */
const numberAt = async (address: string): Promise<number | null> =>
  (await askReader(`/api/profile-addr/${encodeURIComponent(address)}`, Answer)).profile?.handle ?? null

export function CoinThing() {
  const signer = useSigner()
  const read = useRead(signer?.address, numberAt)
  if (read.state === 'there' && read.data !== null) return <Coin key={read.data} number={read.data} />
  if (read.state === 'loading') return <p className={styles.noCoin}>…</p>
  return (
    <div className={styles.noCoin}>
      <ThingTitle name="Your coin" />
      <p>Your number's coin turns here once you have a number.</p>
    </div>
  )
}

/** Shows a flat coin until its model has loaded. A tap spins the model. */
function Coin({ number }: { number: number }) {
  const coin = `${hosts.reader}/api/coin/${number}`
  const model = useModel([`${coin}.glb`])
  const viewer = useRead('viewer', loadModelViewer, { isEmpty: () => false })
  const [spins, setSpins] = useState(0)
  useEffect(() => (spins > 0 ? later(SPIN_MS, () => setSpins(0)) : undefined), [spins])

  const name = `your number ${number} coin`
  if (model.status !== 'ok' || viewer.state !== 'there') return <img src={`${coin}.png`} alt={name} draggable={false} />
  const spin = () => {
    setSpins((so) => so + 1)
    playUiSound('coin')
  }
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: a coin to play with does nothing that anybody could miss
    <div role="img" aria-label={name} onClick={spin}>
      <div inert>
        <ModelView
          src={model.src}
          alt={name}
          settings={{ ...CAMERA, 'rotation-per-second': spins > 0 ? TURNS.fast : TURNS.slow }}
        />
      </div>
    </div>
  )
}
