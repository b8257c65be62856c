import { listOf, or, type Read, record, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

const NetworkName = record({ name: words, target: or(text, '') })
export type NetworkName = Read<typeof NetworkName>

/** The names that lead somewhere. */
export const readNetworkNames = async (): Promise<NetworkName[]> =>
  (await askReader('/api/names', record({ names: listOf(NetworkName) }))).names.filter(({ target }) => target !== '')
