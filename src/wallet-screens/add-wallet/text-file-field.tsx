import { type ComponentProps, useRef, useState } from 'react'
import { FileField } from '#ui/controls/field.tsx'

interface TextFileFieldProps extends Pick<ComponentProps<typeof FileField>, 'label' | 'hint' | 'disabled'> {
  /** Called with null when the user makes a new choice, and again with the chosen file once it has been read. */
  onRead: (file: { name: string; text: string } | null) => void
}

/**
 * Lets the user choose a text file, and reads it. Shows an error if the file can't be read, for example because it is
 * in a cloud.
 */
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
    // If the user has made another choice in the meantime, ignore this file.
    if (latest.current !== file) return
    setUnread(text === null ? file.name : null)
    if (text === null) setFailures((count) => count + 1)
    else onRead({ name: file.name, text })
  }
  return (
    <FileField
      // Browsers don't say if the same file is chosen again, so after a failure the field is replaced by a new one.
      key={failures}
      {...field}
      error={unread && `${unread} could not be read: if it is kept in a cloud, go online and choose it again.`}
      onFile={choose}
    />
  )
}
