/*
 * Replaces DOMPurify's `sanitize` by a stub, so that only what the component does to the text
 * after cleaning is tested.
 */
import { mount } from '@vue/test-utils'
import DOMPurify from 'dompurify'
import { afterEach, expect, it, vi } from 'vitest'
import RichText from './RichText.vue'

afterEach(vi.restoreAllMocks)

const shown = (html: string) => mount(RichText, { props: { html } }).element.innerHTML

it('describes each picture that nobody has described', () => {
  // Hands the markup through unchanged. The first picture has a `>` within its title, where a tag
  // must not be cut off; an `alt` in capitals counts as one, and an empty `alt` is kept, since it
  // marks a picture as decoration.
  vi.spyOn(DOMPurify, 'sanitize').mockImplementation((html) => String(html))
  expect(shown('<img title="a > b"><IMG SRC="b" ALT="乙"><img alt>')).toBe(
    '<img title="a > b" alt="图片"><img src="b" alt="乙"><img alt="">',
  )
})

it('shows a cleaned text as it is: browsers from before mid-2025 leave markup within attributes', () => {
  const clean = '<a title="<img >">x</a>'
  vi.spyOn(DOMPurify, 'sanitize').mockReturnValue(clean)
  // The expected text goes through the same DOM, because engines differ in whether they escape `<`
  // and `>` in attributes when writing `innerHTML`. A literal would hold in only some of them.
  const parsed = document.createElement('div')
  parsed.innerHTML = clean
  expect(shown('<p>x</p>')).toBe(parsed.innerHTML)
})
