// The public validator brings no types of its own.
declare module 'gltf-validator' {
  interface Report {
    /** Severity: 0 an error, 1 a warning, then hints. */
    issues: { messages: { code: string; message: string; severity: number; pointer?: string }[] }
  }
  export function validateBytes(file: Uint8Array, options?: { format?: 'gltf' | 'glb' }): Promise<Report>
}
