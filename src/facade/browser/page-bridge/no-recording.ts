// Keeps pages from recording. The app may use the microphone, and the view would let any page use it as well, without a
// question.

const refusal = () => new DOMException('Pages in Quenrix cannot use the microphone or the camera.', 'NotAllowedError')

const OLD_FORMS = ['getUserMedia', 'webkitGetUserMedia', 'mozGetUserMedia']

/**
 * Replaces a function in the prototype, where the browser keeps it. If the new function were only put on the object
 * itself, a page could still reach the browser's own.
 */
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
        // This function can't be replaced, and stays the browser's own.
      }
    }
}
