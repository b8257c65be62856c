let loading: Promise<unknown> | null = null

/** Loads the 3D viewer's element, once, when the first model needs it. After a failure, the next call tries again. */
export function loadModelViewer(): Promise<unknown> {
  loading ??= import('./model-viewer.ts')
    .then(({ loadElement }) => loadElement())
    .catch((error) => {
      loading = null
      throw error
    })
  return loading
}
