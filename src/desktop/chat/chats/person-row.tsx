import type { ReactNode } from 'react'
import type { ChatPerson } from '#common/types/chat.ts'
import { personName } from '#people/chat/sealed/members.ts'
import { picUrl } from '#people/pictures/references.ts'
import { Row } from '#ui/lists/row.tsx'
import { Face } from '#ui/people/face.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import styles from './chats.module.css'

interface ChatPersonRowProps {
  person: ChatPerson
  line?: ReactNode
  side?: ReactNode
}

export function ChatPersonRow({ person, line, side }: ChatPersonRowProps) {
  const pic = picUrl(person.pfp)
  const name = personName(person)
  return (
    <Row
      picture={
        pic ? (
          <Face pic={pic} name={name} who={person.addr} size={40} />
        ) : (
          <KnownFace address={person.addr} name={name} size={40} />
        )
      }
      title={
        <>
          {name} {person.number !== null && <span className={styles.number}>#{person.number}</span>}
        </>
      }
      line={line}
      side={side}
    />
  )
}
