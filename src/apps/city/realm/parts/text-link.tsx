import type { ComponentProps } from 'react'
import styles from './parts.module.css'

/** A button that stands in a sentence. */
export const TextLink = (props: ComponentProps<'button'>) => <button type="button" {...props} className={styles.link} />
