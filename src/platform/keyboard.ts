/** The key only goes to an input method, like the Enter that ends a word. Safari ends the word before it tells of the key. */
export const isComposing = ({ isComposing: composes, keyCode }: KeyboardEvent) => composes || keyCode === 229

/** It covers half of the page. */
export const hasScreenKeyboard = () => matchMedia('(hover: none)').matches

export function hideKeyboard() {
  if (hasScreenKeyboard()) (document.activeElement as HTMLElement | null)?.blur()
}

/** Only who gets about by Tab is shown where they are: a hand scanner types, too, for those who tap. */
const { classList } = document.documentElement
const showPlace = ({ key }: KeyboardEvent) => key === 'Tab' && classList.add('by-tab')
addEventListener('keydown', showPlace, true)
addEventListener('keyup', showPlace, true) // whoever comes from the address bar only lets the key go here
addEventListener('pointerdown', () => classList.remove('by-tab'), true)
