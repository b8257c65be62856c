import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'

/** Has the page ask for the lock screen's code and styles at once, not when the start-up comes to them. */
export const lockAhead = (): Plugin => ({
  name: 'lock-ahead',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (_, { bundle = {} }) => {
      const lock = Object.values(bundle).find(
        (file): file is Rolldown.OutputChunk => file.type === 'chunk' && file.name === 'lock',
      )
      if (!lock) throw new Error('The build has no file for the lock screen.')
      const styles = [...(lock.viteMetadata?.importedCss ?? [])]
      return [
        link({ rel: 'modulepreload', href: `./${lock.fileName}` }),
        ...styles.map((file) => link({ rel: 'stylesheet', href: `./${file}` })),
      ]
    },
  },
})

const link = (attrs: Record<string, string>): HtmlTagDescriptor => ({
  tag: 'link',
  attrs: { crossorigin: true, ...attrs },
  injectTo: 'head',
})
