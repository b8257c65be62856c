import { printed } from '#common/json.ts'

const KEEPS_ITS_POSTS = ['hexrel', 'ploove', 'declare', 'music', 'podcast']

/** The name of the only app that shows a post; "its own app" for a local post. null for a post that all apps show. */
export function containingApp(post: { scope?: unknown; app?: unknown } | null | undefined): string | null {
  if (!post) return null
  if (post.scope === 'local') return 'its own app'
  const app = printed(post.app).toLowerCase()
  return KEEPS_ITS_POSTS.includes(app) ? app : null
}
