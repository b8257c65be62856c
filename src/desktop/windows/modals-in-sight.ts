/**
 * Sets dialogs aside while their window is hidden. An open dialog takes all keys and presses of the page, so a hidden dialog would block
 * everything that the user sees. Each dialog comes back together with its window. `onAside` is called for each dialog that is set aside.
 */
export function keepModalsInSight(root: HTMLElement, onAside: () => void): () => void {
  const aside = new WeakSet<HTMLDialogElement>()
  const settle = () => {
    for (const dialog of root.querySelectorAll<HTMLDialogElement>('dialog[open]')) {
      const isInSight = dialog.closest('[hidden], [inert]') === null
      if (isInSight ? !aside.delete(dialog) : !dialog.matches(':modal')) continue
      // The dialog is opened again before its `close` event is sent.
      dialog.close()
      if (isInSight) {
        dialog.showModal()
      } else {
        aside.add(dialog)
        dialog.show()
        onAside()
      }
    }
  }
  const observer = new MutationObserver(settle)
  observer.observe(root, { subtree: true, childList: true, attributeFilter: ['open', 'hidden', 'inert'] })
  return () => observer.disconnect()
}
