// Loads the whole page again. Sometimes, only that helps when a file of the app did not load: Firefox and Safari
// remember the failure until then, and a server that was updated no longer has the file.
import { deadline } from '#common/clock.ts'

const PATIENCE_MS = 10_000

/** Whether the app's own page can be loaded. If not, starting the app again would leave an empty page. */
export const isServed = (): Promise<boolean> =>
  fetch(location.href, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

/** The address of the script that starts the app. Each version has a different one. */
const firstScript = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/** Whether the server now has another version of the app. The files of this version may then be gone. */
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

/**
 * Loads the page again, but first fetches its scripts from the server. Otherwise, Safari would remember that some of
 * them did not load.
 */
export async function startAgain(): Promise<void> {
  const files = [...document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]')]
  const fetchAnew = async ({ href }: HTMLLinkElement) =>
    (await fetch(href, { cache: 'reload', signal: deadline(PATIENCE_MS) })).arrayBuffer()
  await Promise.allSettled(files.map(fetchAnew))
  location.reload()
}
