// An app on the stage, with canned answers from the reader. ?at=… presses the buttons that lead to a page;
// ?state=empty|failed|slow shows the app in that state.
import { type ReactElement, useEffect, useState } from 'react'
import { pause } from '#common/clock.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { type FacadeAnswers, fakeFacade } from './fake-facade.ts'
import { IDENTITY } from './samples.ts'

interface AppStageProps {
  /** Path → answer, or a function of the path's query. What is missing is a 404. */
  answers: Readonly<Record<string, unknown>>
  /** The answers that are different while there is nothing yet. */
  empty?: Readonly<Record<string, unknown>>
  /** Texts of the buttons that lead to a page, by its name. */
  ways?: Readonly<Record<string, readonly string[]>>
  facade?: FacadeAnswers
  /** Sent in place of every picture that the reader is asked for. */
  picture?: string
  app: () => ReactElement
}

const wanted = new URLSearchParams(location.search)
const state = wanted.get('state')

async function walk(steps: readonly string[]): Promise<void> {
  for (const step of steps) {
    for (let tries = 0; tries < 50; tries++) {
      const found = [...document.querySelectorAll<HTMLElement>('button, [role=tab]')].find(
        (button) => button.textContent?.includes(step) || button.ariaLabel?.includes(step),
      )
      found?.click()
      if (found) break
      await pause(50)
    }
  }
}

export function AppStage({ answers, empty = {}, ways = {}, facade, picture, app }: AppStageProps): ReactElement {
  const [ready, setReady] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it shows is settled once.
  useEffect(() => {
    // The browser ignores everything after the "#", so every path of the reader leads to this picture.
    setHosts({ reader: picture ? `${picture}#` : 'https://reader.invalid' })
    answerRequests(async (address) => {
      const [path = '', query = ''] = address.slice(address.indexOf('/api/')).split('?')
      if (state === 'slow') await pause(60_000)
      if (state === 'failed') return Response.json({ error: 'The network is being mended.' }, { status: 503 })
      const known = (state === 'empty' ? empty[path] : undefined) ?? answers[path]
      const said = typeof known === 'function' ? known(new URLSearchParams(query)) : known
      return said ? Response.json(said) : Response.json({ error: 'There is no such thing.' }, { status: 404 })
    })
    fakeFacade({
      ...facade,
      wallet: { signer: { ...IDENTITY, via: 'quenrix' }, identityAddress: IDENTITY, ...facade?.wallet },
    })
    setReady(true)
    void walk(ways[wanted.get('at') ?? ''] ?? [])
  }, [])
  return (
    <main style={{ display: 'flex', height: '100dvh' }}>
      <AppFrame>{ready && app()}</AppFrame>
    </main>
  )
}

/** A landscape, for `picture`. */
export const LANDSCAPE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 150 100"><path fill="#8fb8d8" d="M0 0h150v100H0z"/><path fill="#eef2f4" d="M35 75L75 22l40 53z"/><path fill="#5f7f3c" d="M0 68q75-16 150 0v32H0z"/></svg>')}`
