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

/** How long to wait before asking again. By then, a file that was lost on a bad connection usually loads. */
const RETRY_MS = 500

/** One function for each screen whose code did not load: it makes the screen ask again. */
const failed = new Set<() => void>()

/** From now on, screens whose code did not load ask for it again. */
export function askAgain(): void {
  for (const renew of failed) renew()
  failed.clear()
}

/** What to show in place of a screen while its code loads. */
export const WhileLoading = createContext<ReactNode>(null)

/**
 * A screen whose code loads when it is first drawn; from then on, it shows at once. Code that does not load is asked for twice. After that,
 * the `AppErrorBoundary` around it shows the failure, and can ask again. React's own `lazy` would hold the screen back for 300 ms once
 * "Opening…" was drawn.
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
