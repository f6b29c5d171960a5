import { expect, test } from './walk.ts'

test('no request ends the stand-in backend, and none of its texts is a page', async ({ sandbox }) => {
  const broken: [string, RequestInit?][] = [
    ['wx/oss/%E0%A4%A/x'],
    ['wx/mobile/admin/auth/passwordLogin', { method: 'POST', body: 'null' }],
    ['wx/sys/oss/upload', { method: 'POST', body: 'x', headers: { 'content-type': 'multipart/form-data' } }],
    ['sandbox/__proto__', { method: 'POST' }],
  ]
  const { error } = console
  console.error = () => {} // it tells what went wrong, at length
  for (const [path, call] of broken)
    expect((await fetch(`${sandbox.url}/${path}`, call)).status, path).toBeGreaterThanOrEqual(400)
  console.error = error

  await sandbox.set('fault', { path: 'x', text: '<script>alert(1)</script>' })
  const reply = await fetch(`${sandbox.url}/wx/x`)
  expect(reply.headers.get('content-type')).toContain('text/plain')
})
