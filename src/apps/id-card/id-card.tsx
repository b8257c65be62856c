import { hosts } from '#common/hosts.ts'
import type { CardFace } from '#pieces/cards/face.ts'
import { CollectibleCard3D } from '#pieces/models/collectible-card-3d.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { useSigner } from '#ui/people/use-people.ts'
import { Spinner } from '#ui/spinner.tsx'
import styles from './id-card.module.css'

/** The card that the network draws of somebody. */
const faceAt = (address: string): CardFace => ({
  ...{ name: 'ID', collection: 'Quenrix', subtitle: null, caption: null, attributes: [] },
  imageUrl: `${hosts.reader}/api/id/${encodeURIComponent(address)}.svg`,
  ...{ artifact: true, holo: true, coin: false, html: false },
})

/** Who the user is here: their card, which turns, and the address that it stands for. */
export default function IdCard() {
  const address = useSigner()?.address
  return (
    <>
      <AppTop title="ID" />
      <div className={styles.card}>
        {address ? (
          <>
            <div className={styles.turning}>
              <CollectibleCard3D key={address} face={faceAt(address)} />
            </div>
            <code>{address}</code>
          </>
        ) : (
          <Spinner label="Reading who you are…" />
        )}
      </div>
    </>
  )
}
