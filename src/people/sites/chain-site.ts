import { announce } from '#common/events.ts'

/** Opens a site on chain, at a path inside it: "/page/tea". */
export function openChainSite(outpoint: string, path?: string, title?: string): void {
  announce('quenrix:open', { url: `chain:${outpoint}${path ? `#${path}` : ''}`, ...(title && { title }) })
}
