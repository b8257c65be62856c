import { type ComponentProps, useRef, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { FileField } from '#ui/controls/field.tsx'
import { textIn } from './outside-files.ts'

interface TextFileFieldProps extends Pick<ComponentProps<typeof FileField>, 'label' | 'hint' | 'disabled'> {
  /** Called with null when the user makes a new choice, and again with the chosen file once it has been read. */
  onRead: (file: { name: string; text: string } | null) => void
}

/**
 * Lets the user choose a text file, and reads it. Shows an error if the file can't be read, for example because it is
 * in a cloud.
 */
export function TextFileField({ onRead, ...field }: TextFileFieldProps) {
  /** Why the last file could not be read. */
  const [unread, setUnread] = useState<string | null>(null)
  const [failures, setFailures] = useState(0)
  const latest = useRef<File | null>(null)
  const choose = async (file: File | null) => {
    latest.current = file
    onRead(null)
    if (!file) return
    const read = await textIn(file).then(
      (text) => ({ text }),
      (error) => ({ why: messageOf(error) }),
    )
    // If the user has made another choice in the meantime, ignore this file.
    if (latest.current !== file) return
    setUnread('why' in read ? read.why : null)
    if ('why' in read) setFailures((count) => count + 1)
    else onRead({ name: file.name, text: read.text })
  }
  return (
    <FileField
      // Browsers don't say if the same file is chosen again, so after a failure the field is replaced by a new one.
      key={failures}
      {...field}
      error={unread}
      onFile={choose}
    />
  )
}
