import { TextBox } from '#ui/controls/field.tsx'
import type { FieldsProps, Way } from '../draft.ts'

/** Adds addresses that the wallet can only watch, since it doesn't have their keys. */
export const watch: Way = {
  title: 'Watch an address',
  icon: 'eye',
  Fields: WatchFields,
  action: 'Find everything',
  isReady: ({ watched }) => watched.trim() !== '',
  nameExample: 'Old RelayX wallet',
  add: ({ watched, name }) => window.quenrix.wallet.addWatch(watched.trim(), name || 'Watching'),
}

function WatchFields({ draft, change }: FieldsProps) {
  return (
    <TextBox
      label="Addresses to watch"
      mono
      focused
      placeholder={'One address per line.\nNo key is needed, and nothing can be sent from it.'}
      hint="Reads an address without its key: what it holds, its assets and its history. Nothing can be sent from it, because this wallet holds no key for it."
      value={draft.watched}
      onChange={(watched) => change({ watched })}
    />
  )
}
