import { type FormEvent, useState } from 'react'
import type { App } from '#apps/app.ts'
import { APPS } from '#apps/apps.ts'
import { addressOrSearch } from '#common/addresses/address-or-search.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import styles from './apps.module.css'

interface AppsTabProps {
  /** Opens a web page, which can use the wallet with its user's leave. */
  onPage: (address: string) => void
  onApp: (app: App) => void
}

/** The way to the apps and to web pages. */
export function AppsTab({ onPage, onApp }: AppsTabProps) {
  const [text, setText] = useState('')
  const go = (event: FormEvent) => {
    event.preventDefault()
    if (text.trim()) onPage(addressOrSearch(text))
  }
  return (
    <>
      <form className={styles.goTo} onSubmit={go}>
        <Field
          label="Go to"
          hint="An address, or words to search for"
          placeholder="example.com, or what to search for"
          inputMode="url"
          enterKeyHint="go"
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
        <Button type="submit" kind="main" disabled={!text.trim()}>
          Go
        </Button>
      </form>
      <Rows label="Apps">
        {APPS.filter((app) => app.screen && !app.unlisted).map((app) => (
          <Row key={app.id} picture={<Glyph {...app} />} title={app.name} line={app.note} onPress={() => onApp(app)} />
        ))}
      </Rows>
    </>
  )
}

const Glyph = ({ glyph }: App) =>
  glyph.startsWith('img:') ? (
    <img src={glyph.slice(4)} alt="" className={styles.glyph} />
  ) : (
    <span aria-hidden="true" className={styles.glyph}>
      {glyph}
    </span>
  )
