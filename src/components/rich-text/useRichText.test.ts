/*
 * Mounts a component that renders nothing so that `useRichText` runs with its lifecycle hooks,
 * then drives the object it returns and reads the bound `body`. No editing view is opened, so
 * pictures take the branch that appends their HTML to the text.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, nextTick, ref } from 'vue'
import { useRichText } from './useRichText.ts'

function write(html: string) {
  const body = ref(html)
  let text!: ReturnType<typeof useRichText>
  const setup = () => {
    text = useRichText(body, ref(false), () => '')
    return () => null
  }
  mount(defineComponent({ setup }))
  return { body, text }
}

const table = '<table><tr><td>08:00</td></tr></table>'

it('takes over what the form holds, another record without a text, too', async () => {
  const { body, text } = write(table)
  expect([text.mode, text.kept]).toEqual(['kept', table])
  text.addCard('<a>1</a>')
  expect(body.value).toBe(`${table}<a>1</a>`)
  // `body` now equals what the composable composes, so its watcher returns early; taken for
  // another record, it would have emptied the cards.
  await nextTick()
  expect(text.cards).toHaveLength(1)

  body.value = ''
  await nextTick()
  expect([text.mode, text.kept, text.cards]).toEqual(['writing', '', []])
  text.addCard('<a>2</a>')
  expect(body.value).toBe('<a>2</a>')
})

it('adds pictures below a text that is kept, and leaves an untouched one as it came', () => {
  const plain = write(' <p>旧</p> ')
  expect(plain.body.value).toBe(' <p>旧</p> ')
  const { body, text } = write(table)
  text.insertFromLibrary(['https://a.example/b.png'])
  // Without a view, inserting turns "kept" into "adding" and leaves the table in front.
  expect(text.mode).toBe('adding')
  expect(body.value).toMatch(/^<table>.*<\/table><p><img src="https:\/\/a\.example\/b\.png"[^>]*><\/p>$/)
})
