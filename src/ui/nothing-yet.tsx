import type { ComponentProps } from 'react'
import { Empty } from './empty.tsx'
import { useOnline } from './use-online.ts'

/** "Nothing here", said of what lies on the network: without a connection this device only knows that it knows of none. */
export const NothingYet = (props: ComponentProps<typeof Empty>) =>
  useOnline() ? (
    <Empty {...props} />
  ) : (
    <Empty failed title="Not read yet" text="There is no connection. What is yours shows when it is back." />
  )
