// The sites that are shown on everybody's start page. Only the network's founders can change this list.
import { announce } from '#common/events.ts'
import { listOf, maybe, type Read, record, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { postAdminRecord } from '../reader/admin.ts'

const FeaturedSite = record({ url: words, title: words, about: maybe(text), picture: maybe(text) })
export type FeaturedSite = Read<typeof FeaturedSite>

export const readFeaturedSites = async (): Promise<FeaturedSite[]> =>
  (await askReader('/api/featured-sites', record({ sites: listOf(FeaturedSite) }))).sites

export async function setFeaturedSites(sites: readonly FeaturedSite[]): Promise<void> {
  await postAdminRecord('/admin/featured-sites', { sites })
  announce('quenrix:featured')
}
