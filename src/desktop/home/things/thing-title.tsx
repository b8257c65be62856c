/** The title of a widget. `note` says something about what the widget shows, such as "earlier". */
export const ThingTitle = ({ name, note }: { name: string; note?: string | false }) => (
  <h2>
    {name} {note && <em>{note}</em>}
  </h2>
)
