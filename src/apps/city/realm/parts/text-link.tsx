import type { ComponentProps } from 'react'
import styles from './parts.module.css'

/** A button inside a sentence. */
export const TextLink = (props: ComponentProps<'button'>) => <button type="button" {...props} className={styles.link} />
