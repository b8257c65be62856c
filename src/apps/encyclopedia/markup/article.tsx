/*
 * Turns the text of an article into React elements. The text is parsed into blocks once per
 * render; headings feed the table of contents, and each block becomes a line whose inline parts
 * become plain text, marked text or link buttons. The set of written pages and the open callback
 * pass unchanged through every layer down to the links. Scrolling relies on the heading ids that
 * the parser made.
 */
import { later } from '#common/clock.ts'
import styles from './article.module.css'
import { type Block, blocksOf, type Inline, subjectSlug } from './parse.ts'

/**
 * How long a link to a section waits after it opens the page. The heading must be in the document
 * by then, or scrollTo finds nothing and does nothing.
 */
const SECTION_MS = 700

interface LinksProps {
  /** The pages that somebody has written. */
  written: ReadonlySet<string>
  onOpen: (subject: string) => void
}

/** An article for reading, with a table of contents if it has more than one section. */
export function Article({ text, ...links }: LinksProps & { text: string }) {
  const blocks = blocksOf(text)
  // The flatMap both filters and narrows the type, so that level and anchor can be read below.
  const headings = blocks.flatMap((block) => (block.kind === 'heading' ? [block] : []))
  return (
    <article className={styles.article}>
      {headings.length > 1 && (
        <nav aria-label="Contents" className={styles.contents}>
          <b>Contents</b>
          <ol>
            {headings.map(({ text: name, anchor, level }, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two sections may share a name.
              <li key={at} data-level={level} style={{ marginLeft: 14 * (level - 1) }}>
                <button type="button" onClick={() => scrollTo(anchor)}>
                  {name}
                </button>
              </li>
            ))}
          </ol>
        </nav>
      )}
      {blocks.map((block, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place.
        <Line key={at} block={block} {...links} />
      ))}
    </article>
  )
}

const scrollTo = (anchor: string) =>
  document.getElementById(anchor)?.scrollIntoView({ behavior: 'smooth', block: 'start' })

function Line({ block, ...links }: LinksProps & { block: Block }) {
  switch (block.kind) {
    case 'gap':
      return null
    case 'heading':
      // Level 1 becomes h2, while levels 2 and 3 both become h3.
      return block.level === 1 ? <h2 id={block.anchor}>{block.text}</h2> : <h3 id={block.anchor}>{block.text}</h3>
    case 'quote':
      return (
        <blockquote>
          <Words content={block.content} {...links} />
        </blockquote>
      )
    case 'item':
      return (
        <p className={styles.item}>
          <i>{block.number ? `${block.number}.` : '•'}</i>
          <span>
            <Words content={block.content} {...links} />
          </span>
        </p>
      )
    case 'paragraph':
      return (
        <p>
          <Words content={block.content} {...links} />
        </p>
      )
  }
}

const TAGS = { code: 'code', bold: 'b', italic: 'em' } as const

const Words = ({ content, ...links }: LinksProps & { content: readonly Inline[] }) =>
  content.map((part, at) => {
    if (part.kind === 'text') return part.text
    if (part.kind === 'link') {
      // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place.
      return <PageLink key={at} link={part} {...links} />
    }
    // Text and links have returned above, so the kind is one of the keys of TAGS.
    const Tag = TAGS[part.kind]
    // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place.
    return <Tag key={at}>{part.text}</Tag>
  })

function PageLink({ link, written, onOpen }: LinksProps & { link: Extract<Inline, { kind: 'link' }> }) {
  const { page, section, label } = link
  const isNew = !written.has(page)
  return (
    <button
      type="button"
      className={isNew ? styles.new : undefined}
      title={isNew ? `${page} is not written yet` : `${page}${section && ` § ${section}`}`}
      onClick={() => {
        onOpen(page)
        // The id must be built just as anchorOf in parse.ts builds it: the section "hard-forks"
        // and the heading "Hard forks" both give "sec-hard-forks".
        if (section) later(SECTION_MS, () => scrollTo(`sec-${subjectSlug(section)}`))
      }}
    >
      {label}
    </button>
  )
}
