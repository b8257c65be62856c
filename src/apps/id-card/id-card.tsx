import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import type { CardFace } from '#pieces/cards/face.ts'
import { CollectibleCard3D } from '#pieces/models/collectible-card-3d.tsx'
import { readerFetch } from '#reader/reader.ts'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { useSigner } from '#ui/people/use-people.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './id-card.module.css'

/** The card that the network draws for an address. */
async function readCard(address: string): Promise<CardFace> {
  const path = `/api/id/${encodeURIComponent(address)}.svg`
  // Check first: without its picture, the card would be an empty frame.
  if (!(await readerFetch(path)).ok) throw new Failure('busy', 'Your card could not be drawn just now.')
  return {
    name: 'ID',
    collection: 'Quenrix',
    subtitle: null,
    caption: null,
    attributes: [],
    imageUrl: hosts.reader + path,
    artifact: true,
    holo: true,
    coin: false,
    html: false,
  }
}

/** Shows the user's ID: a card that turns, with their address below it. */
export default function IdCard() {
  const address = useSigner()?.address
  const card = useRead(address, readCard)
  return (
    <>
      <AppTop title="ID" />
      <div className={styles.card}>
        <ReadView read={card} loading="Reading who you are…" empty="">
          {(face) => (
            <div className={styles.turning}>
              <CollectibleCard3D key={address} face={face} />
            </div>
          )}
        </ReadView>
        {address && <code>{address}</code>}
      </div>
    </>
  )
}
