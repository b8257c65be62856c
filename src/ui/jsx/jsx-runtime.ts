// The functions that JSX is compiled to (`jsxImportSource` in `tsconfig.json`). They call React's own, and also break
// endless words of Arabic, Burmese and similar scripts, which could freeze the app. This changes only what is shown:
// whatever is signed, compared, edited or stored stays exact.
import type { ElementType, Key, ReactElement } from 'react'
import { Fragment, jsx as toElement, jsxs as toParent } from 'react/jsx-runtime'
import { breakable } from '#common/texts/breakable.ts'

export type { JSX } from 'react/jsx-runtime'
export { Fragment }

type Props = Readonly<Record<string, unknown>>

/**
 * Returns what to show instead of `child`, with breaks in endless words that could freeze the app. Without such a word,
 * it returns `child` itself.
 */
function shown(child: unknown): unknown {
  if (typeof child === 'string') return breakable(child)
  if (!Array.isArray(child)) return child
  const next = child.map(shown)
  return next.some((one, at) => one !== child[at]) ? next : child
}

/**
 * Changes the texts inside HTML elements, but not those that a component is given: the component may do more than show
 * them.
 */
export function withBreaks(type: ElementType, props: Props): Props {
  const { children } = props
  const next = typeof type === 'string' || type === Fragment ? shown(children) : children
  return next === children ? props : { ...props, children: next }
}

export const jsx = (type: ElementType, props: Props, key?: Key): ReactElement =>
  toElement(type, withBreaks(type, props), key)
export const jsxs = (type: ElementType, props: Props, key?: Key): ReactElement =>
  toParent(type, withBreaks(type, props), key)
