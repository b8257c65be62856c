/**
 * A dialog takes all keys and presses of the page until it is answered. One of a window that nobody sees, left or opened while
 * something else came to the front, would take them from everything in sight: it stands aside until its window is back.
 * `onAside` hears of each that does.
 */
export function keepModalsInSight(root: HTMLElement, onAside: () => void): () => void {
  const aside = new WeakSet<HTMLDialogElement>()
  const settle = () => {
    for (const dialog of root.querySelectorAll<HTMLDialogElement>('dialog[open]')) {
      const isInSight = dialog.closest('[hidden], [inert]') === null
      if (isInSight ? !aside.delete(dialog) : !dialog.matches(':modal')) continue
      // It is open again before anybody hears that it was closed.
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
