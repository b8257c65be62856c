// The package gltf-validator has no types, so the app declares those that it needs.
declare module 'gltf-validator' {
  interface Report {
    /** `severity` is 0 for an error, 1 for a warning, and higher for hints. */
    issues: { messages: { code: string; message: string; severity: number; pointer?: string }[] }
  }
  export function validateBytes(file: Uint8Array, options?: { format?: 'gltf' | 'glb' }): Promise<Report>
}
