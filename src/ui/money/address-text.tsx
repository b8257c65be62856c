import styles from './address-text.module.css'

interface AddressTextProps {
  address: string
  whole?: boolean
  /** The sign that ends the sentence, behind the last letters. */
  end?: string
}

/** An address in fours, as people compare it letter by letter; a copy has no gaps. `whole`: to be read before it is paid. */
export const AddressText = ({ address, whole, end }: AddressTextProps) => (
  <code className={whole ? `${styles.address} ${styles.whole}` : styles.address}>
    {(address.match(/.{1,4}/g) ?? []).map((group, at) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a group is its place.
      <span key={at}>
        {group}
        {end && at === Math.ceil(address.length / 4) - 1 && <b>{end}</b>}
      </span>
    ))}
  </code>
)
