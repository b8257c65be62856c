import { chooseFiles } from '#ui/controls/choose-files.ts'
import { Pill } from '#ui/controls/pill.tsx'

interface FilesButtonProps {
  /** A whole folder, where the device can choose one. */
  folder?: boolean
  disabled?: boolean
  onFiles: (files: File[]) => void
  children: string
}

export const FilesButton = ({ folder = false, disabled, onFiles, children }: FilesButtonProps) => (
  <Pill disabled={disabled} onClick={() => chooseFiles(folder, onFiles)}>
    {children}
  </Pill>
)
