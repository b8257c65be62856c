// Draws an answer. While words arrive, the texts that are finished are not drawn again.
import { Fragment, memo, type ReactNode } from 'react'
import { chunksOf, type Fence } from '../core/chunks.ts'
import { type DetailSwap, restoreAnswer } from '../core/details/stand-ins.ts'
import { detectDrawing } from '../core/drawings.ts'
import styles from './answer.module.css'
import { type Block, blocksOf } from './blocks.ts'
import { CodeBlock } from './code-block.tsx'
import { type Mark, marksOf } from './marks.ts'

interface Cites {
  /** How many pages the answer is based on. */
  pages: number
  onCite: (page: number) => void
}

interface AnswerViewProps extends Cites {
  /** The answer as it arrived, with stand-ins for private details. */
  text: string
  swaps: readonly DetailSwap[]
  /** Whether the answer is still arriving. */
  streaming: boolean
  /**
   * Returns what to draw for a fenced block; null for an ordinary code block. `drawn` is how many finished drawings
   * come before it.
   */
  block: (fence: Fence, drawn: number) => ReactNode
}

export function AnswerView({ text, swaps, streaming, block, ...cites }: AnswerViewProps) {
  let drawn = 0
  return (
    <div className={streaming ? `${styles.answer} ${styles.streaming}` : styles.answer}>
      {chunksOf(text).map((chunk, at) => {
        const key = at
        if (!chunk.fence) return <Words key={key} text={chunk.text} swaps={swaps} {...cites} />
        const fence = { ...chunk.fence, body: restoreAnswer(chunk.fence.body, swaps) }
        const before = drawn
        if (fence.closed && detectDrawing(fence.language, fence.body)) drawn++
        return <Fragment key={key}>{block(fence, before) ?? <CodeBlock {...fence} />}</Fragment>
      })}
    </div>
  )
}

const Words = memo(({ text, swaps, ...cites }: { text: string; swaps: readonly DetailSwap[] } & Cites) => (
  <Blocks text={restoreAnswer(text, swaps)} {...cites} />
))

/** How deep quotes inside quotes are drawn. An answer might begin a line with thousands of quote signs. */
const QUOTES_MAX = 10

function Blocks({ text, depth = 0, ...cites }: { text: string; depth?: number } & Cites) {
  return blocksOf(text).map((block, at) => {
    const key = `${at} ${block.kind}`
    return <BlockView key={key} block={block} depth={depth} {...cites} />
  })
}

function BlockView({ block, depth, ...cites }: { block: Block; depth: number } & Cites) {
  const line = (text: string) => <Line text={text} {...cites} />
  switch (block.kind) {
    case 'heading': {
      const Heading = (['h2', 'h3', 'h4'] as const)[block.level - 1] ?? 'h4'
      return <Heading>{line(block.text)}</Heading>
    }
    case 'rule':
      return <hr />
    case 'quote':
      return (
        <blockquote>
          {depth < QUOTES_MAX ? <Quoted text={block.text} depth={depth + 1} {...cites} /> : <p>{block.text}</p>}
        </blockquote>
      )
    case 'table':
      return (
        <div className={styles.table}>
          <table>
            <thead>
              <tr>
                {inOrder(block.head, (cell, key) => (
                  <th key={key}>{line(cell)}</th>
                ))}
              </tr>
            </thead>
            <tbody>
              {inOrder(block.rows, (row, key) => (
                <tr key={key}>
                  {inOrder(row, (cell, column) => (
                    <td key={column}>{line(cell)}</td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )
    case 'list': {
      const items = inOrder(block.items, ({ text, deep }, key) => (
        <li key={key} className={deep ? styles.deep : undefined}>
          {line(text)}
        </li>
      ))
      return block.start === null ? <ul>{items}</ul> : <ol start={block.start}>{items}</ol>
    }
    case 'paragraph':
      return <p>{line(block.text)}</p>
  }
}

/** The position of an item can be its React key, because words are only ever added at the end. */
const inOrder = <Item,>(items: readonly Item[], draw: (item: Item, key: number) => ReactNode): ReactNode[] =>
  items.map((item, at) => draw(item, at))

const Quoted = ({ text, depth, ...cites }: { text: string; depth: number } & Cites) =>
  inOrder(chunksOf(text), ({ text: words, fence }, key) =>
    fence ? <CodeBlock key={key} {...fence} /> : <Blocks key={key} text={words} depth={depth} {...cites} />,
  )

const Line = ({ text, ...cites }: { text: string } & Cites) => <Marks marks={marksOf(text, cites.pages)} {...cites} />

const Marks = ({ marks, ...cites }: { marks: readonly Mark[] } & Cites): ReactNode =>
  inOrder(marks, (mark, key) => {
    switch (mark.kind) {
      case 'text':
        return mark.text
      case 'code':
        return <code key={key}>{mark.text}</code>
      case 'cite':
        return (
          <sup key={key}>
            <button type="button" title={`page ${mark.page}`} onClick={() => cites.onCite(mark.page)}>
              {mark.page}
            </button>
          </sup>
        )
      case 'link':
        return (
          <a key={key} href={mark.address} target="_blank" rel="noopener noreferrer">
            <Marks marks={mark.inside} {...cites} />
          </a>
        )
      default: {
        const Tag = mark.kind === 'bold' ? 'strong' : 'em'
        return (
          <Tag key={key}>
            <Marks marks={mark.inside} {...cites} />
          </Tag>
        )
      }
    }
  })
