/** Adds a button, and below it what its work returned, or why it failed. */
export function button(name: string, work: () => Promise<unknown>): void {
  const place = document.createElement('p')
  const press = document.createElement('button')
  const said = document.createElement('output')
  press.textContent = name
  said.ariaLabel = name
  press.onclick = async () => {
    said.textContent = ''
    said.textContent = await work().then(
      (answer) => `Done: ${typeof answer === 'string' ? answer : JSON.stringify(answer)}`,
      (error: Error) => `Failed: ${error.message}`,
    )
  }
  place.append(press, said)
  document.body.append(place)
}
