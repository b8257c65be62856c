// The app holds the microphone for itself, and the view would hand on to a page what the app may use, without a question.

const refusal = () => new DOMException('Pages in Quenrix cannot use the microphone or the camera.', 'NotAllowedError')

const OLD_FORMS = ['getUserMedia', 'webkitGetUserMedia', 'mozGetUserMedia']

/** Where the browser keeps it: put on the object alone, ours would only stand before the browser's own. */
function replace(owner: object, name: string, value: unknown): void {
  Object.defineProperty(Object.getPrototypeOf(owner), name, { value, writable: false, configurable: false })
}

export function closeRecording(): void {
  try {
    replace(navigator.mediaDevices, 'getUserMedia', () => Promise.reject(refusal()))
  } catch {
    // A page without a secure origin has no such devices.
  }
  for (const name of OLD_FORMS)
    if (name in navigator) {
      const value = (_: unknown, __: unknown, failed?: (error: unknown) => void) => failed?.(refusal())
      try {
        replace(navigator, name, value)
      } catch {
        // It stays closed by the view's own rules.
      }
    }
}
