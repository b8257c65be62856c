/*
 * Shows a clan's conversation with a box for adding to it. Lines come from `useClanTalk`, which
 * merges polled lines and the answer to a sent line in the same way, so the player's own words
 * appear only once the network returns them. The typed text is kept here, and a failed send shows
 * its error above the box.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { Composer } from '#ui/controls/composer.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { Speech } from '#ui/people/speech.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './clan.module.css'
import { clanPersonLabel } from './clan.ts'
import { useClanTalk } from './use-clan-talk.ts'

const LINE_MAX = 300

/**
 * Needs a new mount for each clan, because the hook keeps its lines and last id when `clan`
 * changes.
 */
export function ClanTalk({ me, clan }: { me: string; clan: string }) {
  const { lines, say } = useClanTalk(clan)
  const [typed, setTyped] = useState('')
  const send = useAction(async () => {
    const text = typed.trim()
    if (!text) return
    // Emptied before the wait, so the player can type the next line meanwhile.
    setTyped('')
    try {
      await say(text)
    } catch (error) {
      // A failed text returns only to an empty box; anything typed since then stays.
      setTyped((since) => since || text)
      // Thrown again so that `useAction` can report it.
      throw error
    }
  })
  // Scroll to the newest line, which is at the bottom.
  const list = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new line is scrolled to.
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = list.current.scrollHeight
  }, [lines])

  return (
    <div className={styles.part}>
      <h3>Clan talk</h3>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the list scrolls, so it has to take the arrow keys. */}
      <div ref={list} role="log" aria-label="Clan talk" tabIndex={0} className={styles.talk}>
        {lines.length === 0 && <p className="quiet">Nothing said yet. Only your clan reads this, from any game.</p>}
        {lines.map((line) => {
          const name = clanPersonLabel(line)
          return line.addr === me ? (
            <Speech key={line.id} own>
              <span className="unseen">You: </span>
              {line.text}
            </Speech>
          ) : (
            <Speech key={line.id} face={<KnownFace address={line.addr} name={name} size={36} />} name={`${name}:`}>
              {line.text}
            </Speech>
          )
        })}
      </div>
      <ErrorLine text={send.error} />
      <Composer
        label="Say something to your clan"
        maxLength={LINE_MAX}
        value={typed}
        onChange={setTyped}
        onSend={send.run}
      />
    </div>
  )
}
