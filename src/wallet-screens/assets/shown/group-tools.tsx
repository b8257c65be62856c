import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import type { CollectionRecord } from '#common/types/wallet.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Icon } from '#ui/icon.tsx'
import type { AssetItem } from '../items/item.ts'
import { traitsOf } from './filters.ts'
import type { Group } from './groups.ts'
import styles from './tools.module.css'

const TRAITS_AT_MOST = 12
const OUTPOINT = /^[\da-f]{64}[._]\d+$/i

interface GroupToolsProps {
  group: Group
  /** All pieces of the collection, even those that a filter hides. */
  members: readonly AssetItem[]
  collections: readonly CollectionRecord[]
  /** The value that the user chose for each trait. */
  traits: Readonly<Record<string, string>>
  onTraits: (traits: Readonly<Record<string, string>>) => void
  /** Only set while the user picks pieces, and never for Sigils. */
  onPickAll?: (items: readonly AssetItem[]) => void
  /** Not set for Sigils. */
  onBuy?: (collectionId: string) => void
}

/** The tools above the pieces of an open collection: buttons to pick them or buy more, and filters for traits. */
export function GroupTools({ group, members, collections, traits, onTraits, onPickAll, onBuy }: GroupToolsProps) {
  const { label, items } = group
  const pickable = onPickAll ? items.filter(({ transferable }) => transferable) : []
  const collectionId = onBuy && items.find((item) => OUTPOINT.test(item.collectionId ?? ''))?.collectionId
  const about = collections.find(({ name }) => name === label)?.description
  const without = (name: string) => Object.fromEntries(Object.entries(traits).filter(([other]) => other !== name))
  return (
    <div className={styles.group}>
      {about && <p>{about}</p>}
      <div className={styles.row}>
        {pickable.length > 0 && (
          <Pill onClick={() => onPickAll?.(pickable)}>
            <Icon name="done" size={16} />
            Pick all {groupDigits(pickable.length)} in {label}
          </Pill>
        )}
        {collectionId && (
          <Pill onClick={() => onBuy?.(collectionId)}>
            <Icon name="cart" size={16} />
            Buy more {label}
          </Pill>
        )}
        {traitsOf(members)
          .slice(0, TRAITS_AT_MOST)
          .map(([name, values]) => (
            <TraitSelect
              key={name}
              name={name}
              values={values}
              value={traits[name]}
              onChange={(value) => onTraits(value === '' ? without(name) : { ...traits, [name]: value })}
            />
          ))}
        {Object.keys(traits).length > 0 && <Pill onClick={() => onTraits({})}>Clear traits</Pill>}
      </div>
    </div>
  )
}

interface TraitSelectProps {
  name: string
  values: readonly string[]
  /** The chosen value. */
  value: string | undefined
  onChange: (value: string) => void
}

/**
 * A menu with the values of a trait. There may be hundreds of values, so the menu only holds the chosen one until the
 * user goes to it.
 */
function TraitSelect({ name, values, value, onChange }: TraitSelectProps) {
  const [touched, setTouched] = useState(false)
  const touch = () => setTouched(true)
  const offered = touched ? values : values.filter((one) => one === value)
  return (
    <select
      aria-label={name}
      className={styles.trait}
      data-set={value !== undefined || undefined}
      value={value ?? ''}
      onFocus={touch}
      onPointerDown={touch}
      onChange={({ target }) => onChange(target.value)}
    >
      <option value="">{name}: any</option>
      {offered.map((one) => (
        <option key={one} value={one}>
          {one}
        </option>
      ))}
    </select>
  )
}
