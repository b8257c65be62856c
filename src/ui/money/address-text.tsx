import styles from './address-text.module.css'

interface AddressTextProps {
  address: string
  whole?: boolean
  /** Punctuation to put right after the last letters, if the address ends a sentence. */
  end?: string
}

/**
 * Shows an address in groups of four letters, so that people can compare it. The gaps are not copied. `whole` shows it
 * large, to be checked before paying.
 */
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
