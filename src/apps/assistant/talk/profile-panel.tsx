/*
 * Edits the user's profile in a copy that the panel holds, so that typing shows at once. Both
 * switches and both text boxes go through `change`, which updates the copy and hands only the
 * changed field to the assistant. A switch that is off disables the text box below it but doesn't
 * clear its text.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { TextBox } from '#ui/controls/field.tsx'
import { assistant } from '../core/assistant.ts'
import { NOTE_MAX, type Profile, WORDS_MAX } from '../core/memory/profile.ts'
import styles from './talk.module.css'

interface ProfilePanelProps {
  name: string
  /** The profile when the panel opens. */
  profile: Profile
  onDone: () => void
}

/** What the assistant may know about the user, and what it never sees. Every change is saved at once. */
export function ProfilePanel({ name, profile: before, onDone }: ProfilePanelProps) {
  // The prop is only the starting value. If it changes while the panel stays mounted, the copy
  // doesn't follow.
  const [profile, setProfile] = useState(before)
  // Switching off the memory, for example, calls this with `{ on: false }`: the copy keeps its
  // note and words, and the assistant is told of `on` alone.
  const change = (part: Partial<Profile>) => {
    setProfile({ ...profile, ...part })
    assistant.changeProfile(part)
  }
  return (
    <section className={styles.profile} aria-label="You">
      <Check
        switch
        label={`Your own ${name}: it remembers you`}
        checked={profile.on}
        onChange={(on) => change({ on })}
      />
      <TextBox
        label="What it knows of you"
        hideLabel
        rows={3}
        maxLength={NOTE_MAX}
        disabled={!profile.on}
        placeholder="What should it know about you? How should it talk with you?"
        value={profile.note}
        onChange={(note) => change({ note })}
      />
      <Check
        switch
        label="Stand-ins: hide my private details"
        checked={profile.hide}
        onChange={(hide) => change({ hide })}
      />
      <TextBox
        label="Names and places to keep private"
        hideLabel
        rows={2}
        maxLength={WORDS_MAX}
        disabled={!profile.hide}
        placeholder="Names and places to keep private, one a line"
        value={profile.words}
        onChange={(words) => change({ words })}
      />
      <p>
        Emails, phone numbers, addresses, handles and the words you list leave as made-up ones and come back as yours.
        All of this stays on this computer, sealed with your wallet's key.
      </p>
      <Button kind="main" wide onClick={onDone}>
        Done
      </Button>
    </section>
  )
}
