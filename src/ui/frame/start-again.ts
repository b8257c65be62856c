// Firefox remembers a file of the app that did not come for as long as the page lives, and an updated server has it no more: then
// only a new page helps.
import { deadline } from '#common/clock.ts'

const PATIENCE_MS = 10_000

/** Whether the app's own pages come: without them, starting it again would leave nothing. */
export const isServed = (): Promise<boolean> =>
  fetch(location.href, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

/** The script that starts the app. Each version has another. */
const firstScript = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/** Whether the server has another version by now. The files of this one may be gone. */
export async function isUpdated(): Promise<boolean> {
  const own = firstScript(document)
  if (!own) return false
  const served = await fetch(location.href, { cache: 'no-store' }).then(
    (answer) => (answer.ok ? answer.text() : ''),
    () => '',
  )
  const newest = firstScript(new DOMParser().parseFromString(served, 'text/html'))
  return Boolean(newest) && newest !== own
}

/** Safari takes what did not come to the old page for missing in the new one, too, until it is asked for like this. */
export async function startAgain(): Promise<void> {
  const files = [...document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]')]
  const fetchAnew = async ({ href }: HTMLLinkElement) =>
    (await fetch(href, { cache: 'reload', signal: deadline(PATIENCE_MS) })).arrayBuffer()
  await Promise.allSettled(files.map(fetchAnew))
  location.reload()
}
