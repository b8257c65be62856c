// Does what `jsx-runtime.ts` does, for the development server and tests, where React also checks keys.
import type { ElementType, Key } from 'react'
import { jsxDEV as toElement } from 'react/jsx-dev-runtime'
import { withBreaks } from './jsx-runtime.ts'

export { Fragment, type JSX } from 'react/jsx-dev-runtime'

type More = Parameters<typeof toElement> extends [unknown, unknown, unknown, ...infer Rest] ? Rest : never

export const jsxDEV = (
  type: ElementType,
  props: Readonly<Record<string, unknown>>,
  key: Key | undefined,
  ...more: More
) => toElement(type, withBreaks(type, props), key, ...more)
