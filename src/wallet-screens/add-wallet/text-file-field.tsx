import { type ComponentProps, useRef, useState } from 'react'
import { FileField } from '#ui/controls/field.tsx'
import { JSON_FILES } from './outside-files.ts'

interface TextFileFieldProps extends Pick<ComponentProps<typeof FileField>, 'label' | 'hint' | 'disabled'> {
  /** null when another one is chosen, or none: what was read before no longer counts. */
  onRead: (file: { name: string; text: string } | null) => void
}

/** Chooses a file and reads it, or says that the phone could not: one in a cloud needs the network. */
export function TextFileField({ onRead, ...field }: TextFileFieldProps) {
  /** The name of a file that could not be read. */
  const [unread, setUnread] = useState<string | null>(null)
  const [failures, setFailures] = useState(0)
  const latest = useRef<File | null>(null)
  const choose = async (file: File | null) => {
    latest.current = file
    onRead(null)
    if (!file) return
    const text = await file.text().catch(() => null)
    // Another one was chosen while this one was on its way.
    if (latest.current !== file) return
    setUnread(text === null ? file.name : null)
    if (text === null) setFailures((count) => count + 1)
    else onRead({ name: file.name, text })
  }
  return (
    <FileField
      // Browsers do not tell of the same file chosen twice: after a failure the field starts anew.
      key={failures}
      {...field}
      accept={JSON_FILES}
      error={unread && `${unread} could not be read: if it is kept in a cloud, go online and choose it again.`}
      onFile={choose}
    />
  )
}
