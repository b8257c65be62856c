/** The strip on top of a widget. `note`: what is to be known of it, such as "earlier". */
export const ThingTitle = ({ name, note }: { name: string; note?: string | false }) => (
  <h2>
    {name} {note && <em>{note}</em>}
  </h2>
)
