/*
 * Gives a site keys of its own, one for each label and id. Each key is watched before its address
 * is returned, so money paid there can be found.
 */
import { Failure } from '#common/errors.ts'
import { type PageArgs, textsIn } from '../page-args.ts'
import { keyFor, OWN_LABELS, shown, type Tag, tagOf, watchTag, type YoursState } from './state.ts'

const KEYS_MAX = 100

async function withTag(yours: YoursState, tag: Tag, site: string) {
  await watchTag(yours, tag, site)
  return { ...shown(keyFor(yours, tag, site)), tag }
}

/** Makes a key for a purpose of the site. */
export function generateTaggedKeys(yours: YoursState, args: PageArgs, site: string) {
  const tag = tagOf(args, site)
  if (OWN_LABELS.includes(tag.label)) throw new Failure('refused', "That label is the wallet's own.")
  const tags = yours.tags.get(site) ?? new Map<string, Tag>()
  // Kept per site under label and id, so making the same tag again replaces its entry.
  yours.tags.set(site, tags.set(`${tag.label}|${tag.id}`, tag))
  return withTag(yours, tag, site)
}

export function getTaggedKeys(yours: YoursState, args: PageArgs, site: string) {
  const label = String(args.label ?? '').trim()
  const made = [...(yours.tags.get(site)?.values() ?? [])].filter((tag) => tag.label === label).map(({ id }) => id)
  // Ids that the page names need not have been made before; without them, the tags made under this
  // label are used.
  const ids = Array.isArray(args.ids) ? textsIn(args, 'ids') : made
  return Promise.all(ids.slice(0, KEYS_MAX).map((id) => withTag(yours, tagOf({ label, id }, site), site)))
}
