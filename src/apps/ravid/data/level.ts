// One level of the network's map, as far as the halls of doors read it.
import { allOf, as, count, either, flag, listOf, maybe, number, or, type Read, record, text } from '#common/shape.ts'

const Node = record({
  id: or(either(text, as(number, String)), ''),
  /** A node without a label is not shown, but still counts in `links`. */
  label: maybe(text),
  kind: maybe(text),
  /** The level that a cluster opens. */
  at: maybe(text),
  /** How many things are in the cluster. */
  n: maybe(number),
  /** Whether this is the node that everything else in the level is tied to. */
  center: maybe(flag),
  about: maybe(text),
  sub: maybe(text),
  /** The node's page on chain. */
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
  /** Each link is the places of two nodes in `nodes`, and a weight. */
  links: listOf(allOf(or(number, 0))),
})

export interface SumarisLevel extends Read<typeof Level> {
  at: string
  title: string
}
