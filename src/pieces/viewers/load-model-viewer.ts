let loading: Promise<unknown> | null = null

/** Loads the 3D viewer's element with the first model; a load that failed is tried again. */
export function loadModelViewer(): Promise<unknown> {
  loading ??= import('./model-viewer.ts')
    .then(({ ready }) => ready)
    .catch((error) => {
      loading = null
      throw error
    })
  return loading
}
