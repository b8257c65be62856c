// The elements of the page, by name.
import { partOf } from '../parts.ts'

/**
 * Each element is looked up by its class once, when this module is first imported, so the markup
 * must exist by then. The modules that import it share these references.
 */
export const page = {
  canvas: partOf<HTMLCanvasElement>('map'),
  back: partOf<HTMLAnchorElement>('back'),
  count: partOf('count'),
  closer: partOf('closer'),
  farther: partOf('farther'),
  all: partOf('all'),
  hint: partOf('hint'),
  status: partOf('status'),
  panel: partOf('panel'),
  close: partOf('close'),
  title: partOf('title'),
  text: partOf('text'),
  go: partOf<HTMLAnchorElement>('go'),
  chain: partOf<HTMLAnchorElement>('chain'),
  tip: partOf('tip'),
  tipName: partOf('tip-name'),
  tipCount: partOf('tip-count'),
}
