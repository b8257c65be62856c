import { hosts } from '#common/hosts.ts'
import { CollectibleCard3D } from '#pieces/models/collectible-card-3d.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { deedName } from '../market/market.ts'

/** Shows a plot's deed as a card that can be turned over. */
export const DeedView = ({ parcel, onClose }: { parcel: string; onClose: () => void }) => (
  <Dialog title={deedName(parcel)} onClose={onClose}>
    <CollectibleCard3D
      face={{
        name: deedName(parcel),
        collection: 'Grand Velmora',
        subtitle: null,
        caption: null,
        attributes: [],
        imageUrl: `${hosts.reader}/api/deed/land/${encodeURIComponent(parcel)}.svg`,
        artifact: true,
        coin: false,
        holo: false,
        html: false,
      }}
    />
  </Dialog>
)
