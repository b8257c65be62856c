import { chooseFiles } from '#ui/controls/choose-files.ts'
import { Pill } from '#ui/controls/pill.tsx'

interface FilesButtonProps {
  /** Chooses a whole folder, if the device can do that. */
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
