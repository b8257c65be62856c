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

/** Safari takes what did not come to the old page for missing in the new one, too, until it is asked for like this. */
export async function startAgain(): Promise<void> {
  const files = [...document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]')]
  const fetchAnew = async ({ href }: HTMLLinkElement) =>
    (await fetch(href, { cache: 'reload', signal: deadline(PATIENCE_MS) })).arrayBuffer()
  await Promise.allSettled(files.map(fetchAnew))
  location.reload()
}
