import { announce } from '#common/events.ts'

/** Opens a site on chain. `path` is a page inside the site, such as "/page/tea". */
export function openChainSite(outpoint: string, path?: string, title?: string): void {
  announce('quenrix:open', { url: `chain:${outpoint}${path ? `#${path}` : ''}`, ...(title && { title }) })
}
