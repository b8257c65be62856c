import {
  type ComponentType,
  createContext,
  createElement,
  type FunctionComponent,
  type ReactNode,
  useContext,
  useEffect,
  useReducer,
} from 'react'
import { pause } from '#common/clock.ts'

/**
 * How long to wait before loading a screen's code a second time. By then, a file that was lost on a bad connection
 * usually loads.
 */
const RETRY_MS = 500

/** One function for each screen whose code did not load. It lets the screen load its code again. */
const failed = new Set<() => void>()

/** Lets all screens whose code did not load try again when they are next drawn. */
export function askAgain(): void {
  for (const renew of failed) renew()
  failed.clear()
}

/** What to show in place of a screen while its code loads. */
export const WhileLoading = createContext<ReactNode>(null)

/**
 * Makes a screen whose code is loaded when the screen is first shown. If the code doesn't load at the second try
 * either, the `AppErrorBoundary` around the screen shows the failure. React's own `lazy` would delay the screen by 300
 * ms once "Opening…" was drawn.
 */
export function lazyScreen<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): FunctionComponent<Props> {
  let Screen: ComponentType<Props> | null = null
  let failure: { error: unknown } | null = null
  let loading: Promise<void> | null = null
  const ask = (): Promise<void> => {
    loading ??= load()
      .catch(() => pause(RETRY_MS).then(load))
      .then(
        (module) => {
          Screen = module.default
        },
        (error: unknown) => {
          failure = { error }
          failed.add(() => {
            failure = null
            loading = null
          })
        },
      )
    return loading
  }
  return (props) => {
    const [, drawAgain] = useReducer((times: number) => times + 1, 0)
    const waiting = useContext(WhileLoading)
    const asked = Screen || failure ? null : ask()
    useEffect(() => {
      let isOn = true
      void asked?.then(() => isOn && drawAgain())
      return () => {
        isOn = false
      }
    }, [asked])
    if (failure) throw failure.error
    return Screen ? createElement(Screen, props) : waiting
  }
}
