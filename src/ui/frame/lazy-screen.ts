import {
  type ComponentType,
  createContext,
  createElement,
  type ReactNode,
  useContext,
  useEffect,
  useReducer,
} from 'react'

/** React keeps a failure for good: to ask again for a screen's code takes a new one. */
const failed = new Set<() => void>()

/** From now on, screens whose code did not load ask for it again. */
export function askAgain(): void {
  for (const renew of failed) renew()
  failed.clear()
}

/** What stands in place of a screen while its code loads. */
export const WhileLoading = createContext<ReactNode>(null)

/** A screen whose code loads when it is first drawn. The `AppErrorBoundary` around it shows a failure, and asks again. */
export function lazyScreen<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): ComponentType<Props> {
  let Screen: ComponentType<Props> | null = null
  let failure: { error: unknown } | null = null
  let loading: Promise<void> | null = null
  const ask = (): Promise<void> => {
    loading ??= load().then(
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
