/** "12.3 MB"; nothing for none */
export function formatByteSize(bytes: number): string {
  if (!(bytes > 0)) return ''
  if (bytes < 1024) return `${Math.round(bytes)} B`
  return bytes < 1_048_576 ? `${(bytes / 1024).toFixed(1)} KB` : `${(bytes / 1_048_576).toFixed(1)} MB`
}

/** One note a line, its own bullet taken off. */
export function splitReleaseNotes(text: string): string[] {
  const notes = text
    .split(/\r?\n/)
    .map((line) => line.trim().replace(/^[-•*·]\s*/, ''))
    .filter(Boolean)
  return notes.length ? notes : ['优化系统性能与稳定性，提升会场现场执行体验。']
}
