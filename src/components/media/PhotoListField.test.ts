/*
 * Drives the photo field with a stubbed file chooser and upload, and checks the lists it emits:
 * after a failed, a repeated and an abandoned upload, after a choice from the library, and after
 * moves.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { relaunch } from '@/platform/pages.ts'
import { ApiError } from '@/services/request.ts'
import OssPickerSheet from './OssPickerSheet.vue'
import PhotoListField from './PhotoListField.vue'

const photo = new File(['x'], 'IMG_1.heic')
// Vitest lifts this call above the imports. That works with `photo` because it is read only when
// `chooseFiles` is called, long after it is set.
vi.mock('@/platform/files.ts', () => ({ PICTURES: '', chooseFiles: async () => [photo] }))

it('keeps a photo that did not get through until it is sent again or taken back', async () => {
  relaunch('/pages/hub/index')
  const upload = vi.fn(async (_file: File): Promise<unknown> => ({ url: 'https://a.example/1.jpg' }))
  // Only the first call fails; the retry gets the address above.
  upload.mockRejectedValueOnce(new ApiError('网络连接失败', { kind: 'transport' }))
  const field = mount(PhotoListField, {
    global: { stubs: { OssPickerSheet: true } },
    props: { label: '照片', title: '照片', what: '照片', modelValue: ['https://a.example/0.jpg'], upload },
  })
  const press = async (text: string) => {
    await field
      .findAll('button')
      .find((button) => button.text().includes(text))!
      .trigger('click')
    // The choice of a file and the upload are promises that the click doesn't wait for, so they
    // are let through before anything is checked.
    await flushPromises()
  }
  await press('拍照')
  expect(field.emitted('update:modelValue')).toBeUndefined()
  await press('重试')
  expect(upload.mock.calls.map(([file]) => file)).toEqual([photo, photo]) // unreadable here, so it goes as it is
  // One emission in all: the failed attempt left the list alone, and the retry appended to the
  // photo already there.
  expect(field.emitted('update:modelValue')).toEqual([
    [['https://a.example/0.jpg', 'https://a.example/1.jpg']],
  ])
  expect(field.text()).not.toContain('重试')

  upload.mockReturnValueOnce(new Promise(() => {})) // a network that swallows it
  await press('拍照')
  expect(field.emitted('update:uploading')?.at(-1)).toEqual([true])
  await field.get('[aria-label="移除未上传的照片"]').trigger('click')
  await flushPromises()
  // The upload never settles, so it is the removal that must end the uploading state; otherwise a
  // form waiting for it would be stuck.
  expect(field.emitted('update:uploading')?.at(-1)).toEqual([false])
  expect(field.emitted('update:modelValue')).toHaveLength(1)
})

it('takes a photo from the library once, however its address is signed', async () => {
  relaunch('/pages/hub/index')
  const field = mount(PhotoListField, {
    global: { stubs: { OssPickerSheet: true } },
    props: { label: '', title: '', what: '照片', modelValue: ['a.jpg?sign=1'] },
  })
  // `a.jpg` differs from the one in the list only after the `?`, so it is skipped and the address
  // already there stays; just `b.jpg` is added.
  field.getComponent(OssPickerSheet).vm.$emit('select-many', ['a.jpg?sign=2', 'b.jpg?sign=2'])
  expect(field.emitted('update:modelValue')).toEqual([[['a.jpg?sign=1', 'b.jpg?sign=2']]])
})

it('puts photos in order, where their order counts', async () => {
  relaunch('/pages/hub/index')
  const field = mount(PhotoListField, {
    global: { stubs: { OssPickerSheet: true } },
    props: { label: '', title: '', what: '图片', movable: true, modelValue: ['a', 'b', 'c'] },
  })
  expect(field.get('[aria-label="前移图片 1"]').attributes('disabled')).toBeDefined()
  await field.get('[aria-label="后移图片 1"]').trigger('click')
  await field.get('[aria-label="前移图片 3"]').trigger('click')
  // The second move builds on the first, although the test passes no new prop: a, b, c becomes b,
  // a, c, and then c moves ahead of a.
  expect(field.emitted('update:modelValue')).toEqual([[['b', 'a', 'c']], [['b', 'c', 'a']]])
})
