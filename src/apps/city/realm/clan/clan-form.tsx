/*
 * Draws a form whose values live with the caller: each edit sends a whole new form up through
 * setForm, and null closes it. The only state kept here is the note about the tag, which is asked
 * for when the tag field loses focus. That note is advice and does not hold back submitting, which
 * depends on the form's shape and on busy.
 */
import { type SubmitEvent, useState } from 'react'
import { Check } from '#ui/controls/check.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { FormEnd } from '../parts/form-end.tsx'
import { Tiles } from '../parts/tiles.tsx'
import styles from './clan.module.css'
import { CLAN_COLORS, cleanClanTag, isClanTag } from './clan.ts'
import { type ClanForm, checkClanTag } from './clans.ts'

/**
 * Matched to CLAN_COLORS by position, so a change of order there needs the same change here. A
 * color past the eighth goes by its own value.
 */
const COLOR_NAMES = ['red', 'orange', 'gold', 'green', 'blue', 'violet', 'pink', 'white'] as const
const COLORS = CLAN_COLORS.map((color, at) => ({ id: color as string, name: COLOR_NAMES[at] ?? color, color }))

interface ClanFormProps {
  title: string
  form: ClanForm
  setForm: (form: ClanForm | null) => void
  /** The clan's current tag, which needs no check. */
  ownTag?: string
  busy: boolean
  /** What the form's button says. */
  label: string
  onSubmit: (form: ClanForm) => void
}

/** What is wrong with a tag, or that it is free; "" if that can't be found out. */
async function tagNote(tag: string): Promise<string> {
  // A tag of the wrong shape is answered here, without a request.
  if (!isClanTag(tag)) return 'Two to five letters or numbers.'
  try {
    const { free, why } = await checkClanTag(tag)
    return free ? `[${tag}] is free.` : (why ?? 'Taken.')
  } catch {
    return ''
  }
}

/** The form for a clan's name, tag, motto and colour, and for who may join. */
export function ClanFormFields({ title, form, setForm, ownTag, busy, label, onSubmit }: ClanFormProps) {
  // Keeps the tag along with the text, because the player may have typed on before the answer
  // comes.
  const [note, setNote] = useState<{ tag: string; text: string } | null>(null)
  const { name, tag, color, open, motto } = form
  // Outer spaces don't count toward the name's length: " A " counts as one letter and does not
  // fit. The form is still submitted with the name as typed.
  const isFit = name.trim().length >= 2 && isClanTag(tag)
  // Builds on the form of this render, so two changes made before the next render would lose the
  // first.
  const change = (part: Partial<ClanForm>) => setForm({ ...form, ...part })
  const check = async () => {
    if (tag === ownTag) setNote(null)
    else setNote({ tag, text: await tagNote(tag) })
  }
  const submit = (event: SubmitEvent) => {
    // Keeps the browser from sending the form itself and loading the page anew.
    event.preventDefault()
    // The Enter key can submit a form too, so the conditions are checked here and not left to the
    // button.
    if (isFit && !busy) onSubmit(form)
  }
  return (
    <Card>
      <form className={styles.form} onSubmit={submit}>
        <h3>{title}</h3>
        <Field
          label="Name"
          focused
          maxLength={24}
          placeholder="Two to 24 letters"
          value={name}
          onChange={(next) => change({ name: next })}
        />
        <Field
          label="Tag"
          placeholder="VYK"
          autoCapitalize="characters"
          value={tag}
          onChange={(typed) => change({ tag: cleanClanTag(typed) })}
          onBlur={check}
          // Show the note only while the tag is still the one that was checked.
          hint={note?.tag === tag ? note.text : undefined}
        />
        <Field
          label="Motto"
          maxLength={80}
          placeholder="Optional"
          value={motto}
          onChange={(next) => change({ motto: next })}
        />
        <Tiles
          label="The tag's color"
          columns={8}
          tiles={COLORS}
          value={color}
          onChange={(next) => change({ color: next })}
        />
        <Check
          label="Open to anyone (otherwise people ask and you let them in)"
          checked={open}
          onChange={(next) => change({ open: next })}
        />
        <FormEnd busy={busy} ready={isFit} onCancel={() => setForm(null)}>
          {label}
        </FormEnd>
      </form>
    </Card>
  )
}
