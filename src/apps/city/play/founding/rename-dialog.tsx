/*
 * Lets the player change the name of a city in play, starting from its present name and sending a
 * `name` action to the game when the form is submitted.
 */
import { type FormEvent, useId, useState } from 'react'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import type { CityGame } from '../game.ts'
import { NameField } from './name-field.tsx'
import { cleanCityName } from './name-ideas.ts'

export function RenameDialog({ game: { sim, plot, act, open } }: { game: CityGame }) {
  // The submit button sits among the sheet's actions, outside the form element; this id ties the
  // two together.
  const form = useId()
  const [typed, setTyped] = useState(sim.name)
  const name = cleanCityName(typed)
  const close = () => open(null)
  const rename = (event: FormEvent) => {
    // Without this, the browser would submit the form itself and reload the page.
    event.preventDefault()
    if (!name) return
    // An unchanged name sends no action, but the dialog closes all the same.
    if (name !== sim.name) act({ k: 'name', name })
    close()
  }
  return (
    <Sheet
      title="Rename the city"
      icon={<CityIcon name="hall" size={28} />}
      onClose={close}
      actions={
        <Buttons>
          <Button onClick={close}>Cancel</Button>
          <Button kind="main" type="submit" form={form} disabled={!name}>
            Rename
          </Button>
        </Buttons>
      }
    >
      <form id={form} onSubmit={rename}>
        <NameField parcel={sim.parcel} land={plot.land} value={typed} onChange={setTyped} focused enter="done" />
      </form>
    </Sheet>
  )
}
