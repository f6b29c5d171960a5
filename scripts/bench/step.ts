interface Step {
  /** The key that is pressed */
  press?: string
  /** What stands in the search field after it */
  search?: string
  shows: string
  hides?: string
}

/** Runs in the page. Answers how many ms the step took until it was to be seen. */
export async function timeStep({ press, search, shows, hides }: Step) {
  const key = [...document.querySelectorAll('button')].find((button) => button.textContent === press)
  const field = document.querySelector<HTMLInputElement>('.dock input')!
  const start = performance.now()
  key?.click()
  if (search !== undefined) {
    field.value = search
    field.dispatchEvent(new Event('input'))
  }
  for (let text = hides; !text?.includes(shows) || (hides && text.includes(hides));) {
    await new Promise(requestAnimationFrame)
    text = document.querySelector('main')!.textContent!
  }
  await new Promise((resolve) => setTimeout(resolve)) // painted
  return performance.now() - start
}
