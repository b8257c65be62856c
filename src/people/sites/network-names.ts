import { listOf, or, type Read, record, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

const NetworkName = record({ name: words, target: or(text, '') })
export type NetworkName = Read<typeof NetworkName>

/** Returns all names on the network that point to something. */
export const readNetworkNames = async (): Promise<NetworkName[]> =>
  (await askReader('/api/names', record({ names: listOf(NetworkName) }))).names.filter(({ target }) => target !== '')
