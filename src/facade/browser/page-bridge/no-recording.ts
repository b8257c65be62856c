// The app holds the microphone for itself, and the view would hand on to a page what the app may use, without a question.

const refusal = () => new DOMException('Pages in Quenrix cannot use the microphone or the camera.', 'NotAllowedError')

const OLD_FORMS = ['getUserMedia', 'webkitGetUserMedia', 'mozGetUserMedia']

export function closeRecording(): void {
  try {
    const value = () => Promise.reject(refusal())
    Object.defineProperty(navigator.mediaDevices, 'getUserMedia', { value, writable: false, configurable: false })
  } catch {
    // A page without a secure origin has no such devices.
  }
  for (const name of OLD_FORMS)
    if (name in navigator) {
      const value = (_: unknown, __: unknown, failed?: (error: unknown) => void) => failed?.(refusal())
      try {
        Object.defineProperty(navigator, name, { value })
      } catch {
        // It stays closed by the view's own rules.
      }
    }
}
