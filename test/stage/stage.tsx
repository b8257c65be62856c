// Shows one story of the *.stage.tsx files, named by ?show=. All other parameters are for the story itself. Every
// exported component of such a file is a story; see index.html.
import '#ui/base.css'
import { type ComponentType, lazy, StrictMode, Suspense } from 'react'
import { createRoot } from 'react-dom/client'

const files = import.meta.glob<Record<string, ComponentType>>('/src/**/*.stage.tsx')
const sources = import.meta.glob<string>('/src/**/*.stage.tsx', { query: '?raw', import: 'default' })

/** The stories of every file, read from its text so that one broken screen does not hide the others. */
async function listStories(): Promise<{ file: string; name: string }[]> {
  const read = Object.entries(sources).map(async ([file, load]) =>
    [...(await load()).matchAll(/^export (?:function|const) ([A-Z]\w*)/gm)].map(([, name = '']) => ({ file, name })),
  )
  return (await Promise.all(read)).flat()
}

async function pick(name: string): Promise<ComponentType> {
  const stories = await listStories()
  const load = files[stories.find((story) => story.name === name)?.file ?? '']
  const story = load && (await load())[name]
  return story ?? (() => <Contents stories={stories} missing={name} />)
}

function Contents({ stories, missing }: { stories: { file: string; name: string }[]; missing: string }) {
  return (
    <main style={{ padding: 'var(--space-4)' }}>
      <h1>Stage</h1>
      {missing && <p>There is no story "{missing}".</p>}
      <ul>
        {stories.map(({ file, name }) => (
          <li key={`${file} ${name}`}>
            <a href={`/test/stage/index.html?show=${name}`}>{name}</a> {file}
          </li>
        ))}
      </ul>
    </main>
  )
}

const name = new URLSearchParams(location.search).get('show') ?? ''
const Story = lazy(async () => ({ default: await pick(name) }))
const root = document.getElementById('root')
if (root) {
  createRoot(root).render(
    <StrictMode>
      <Suspense>
        <Story />
      </Suspense>
    </StrictMode>,
  )
}
