// The device's own dialogs, which appear above everything, even a web page.

interface Question {
  title: string
  message: string
  /** The button that agrees. */
  yes?: string
  no?: string
}

export interface Dialogs {
  tell(what: { title: string; message: string; button?: string }): Promise<void>
  /** Whether the user agreed. */
  confirm(question: Question): Promise<boolean>
  /** What the user typed; null when they cancelled. */
  ask(question: Question & { placeholder?: string; text?: string }): Promise<string | null>
}

export const nativeDialogs: Dialogs = {
  async tell({ title, message, button = 'OK' }) {
    const { Dialog } = await import('@capacitor/dialog')
    await Dialog.alert({ title, message, buttonTitle: button })
  },
  async confirm({ title, message, yes = 'OK', no = 'Cancel' }) {
    const { Dialog } = await import('@capacitor/dialog')
    return (await Dialog.confirm({ title, message, okButtonTitle: yes, cancelButtonTitle: no })).value
  },
  async ask({ title, message, yes = 'OK', no = 'Cancel', placeholder = '', text = '' }) {
    const { Dialog } = await import('@capacitor/dialog')
    const buttons = { okButtonTitle: yes, cancelButtonTitle: no }
    const answer = await Dialog.prompt({ title, message, ...buttons, inputPlaceholder: placeholder, inputText: text })
    return answer.cancelled ? null : answer.value
  },
}

/** The buttons of a browser's dialogs can't be renamed, so the text says what they mean. */
const inWords = ({ title, message, yes, no }: Question) =>
  [title, message, yes && no && `OK: ${yes} · Cancel: ${no}`].filter(Boolean).join('\n\n')

export const browserDialogs: Dialogs = {
  tell: async (what) => window.alert(inWords(what)),
  confirm: async (question) => window.confirm(inWords(question)),
  ask: async (question) => window.prompt(inWords({ ...question, yes: '' }), question.text),
}
