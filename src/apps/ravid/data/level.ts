// One level of the network's map.
import { allOf, as, count, either, flag, listOf, maybe, number, or, type Read, record, text } from '#common/shape.ts'

const Node = record({
  id: or(either(text, as(number, String)), ''),
  /** A node without a label is not shown, but it still has a place in the list that `links` refers to. */
  label: maybe(text),
  kind: maybe(text),
  /** The level that a cluster opens. */
  at: maybe(text),
  /** How many things are in the cluster. */
  n: maybe(number),
  /** Whether all other nodes in the level are connected to this one. */
  center: maybe(flag),
  about: maybe(text),
  sub: maybe(text),
  /** The URL of a page that shows the node on chain. */
  open: maybe(text),
  /** The path of the node's picture at the reader. */
  img: maybe(text),
})
export type SumarisNode = Read<typeof Node>

export const Level = record({
  at: maybe(text),
  title: maybe(text),
  trail: listOf(record({ at: text })),
  more: or(count, 0),
  nodes: allOf(or(Node, { id: '' } as SumarisNode)),
  /** Each link consists of the indexes of two nodes and, in some links, the strength of their connection. */
  links: listOf(allOf(or(number, 0))),
})

export interface SumarisLevel extends Read<typeof Level> {
  at: string
  title: string
}
