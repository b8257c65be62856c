/*
 * Once the bundle is made, this adds links to the page's head for the chunks that the lock screen
 * needs beyond the page's own script, and for their styles. It asks neededFor twice and links the
 * difference.
 */
import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'
import { LOCK, neededFor } from './load-budget.ts'

/** Makes the page load the lock screen's code and styles right away, not only when the start-up gets to them. */
export const lockAhead = (): Plugin => ({
  name: 'lock-ahead',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (_, { bundle = {} }) => {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      // Without modules, this leaves the entry chunks and their static imports, which need no
      // further link.
      const asked = neededFor([], chunks)
      const lock = [...neededFor(LOCK, chunks)].filter((chunk) => !asked.has(chunk))
      // Stops the build if that chunk gets another name or merges into the entry, instead of
      // silently losing the links.
      if (!lock.some(({ name }) => name === 'lock')) throw new Error('The build has no file for the lock screen.')
      const styles = new Set(lock.flatMap(({ viteMetadata }) => [...(viteMetadata?.importedCss ?? [])]))
      return [
        ...lock.map(({ fileName }) => link({ rel: 'modulepreload', href: `./${fileName}` })),
        ...[...styles].map((file) => link({ rel: 'stylesheet', href: `./${file}` })),
      ]
    },
  },
})

const link = (attrs: Record<string, string>): HtmlTagDescriptor => ({
  tag: 'link',
  attrs: { crossorigin: true, ...attrs },
  injectTo: 'head',
})
