/** All that Chrome and Android WebView 103 to 109 lack. Shut out, such a phone would keep the scans that wait on it. */
const missing = {
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
    return [...this].sort(compare)
  },
  toReversed(this: unknown[]) {
    return [...this].reverse()
  },
  toSpliced(this: unknown[], ...change: [start: number, count: number]) {
    const copy = [...this]
    copy.splice(...change)
    return copy
  },
}

// Defined, not assigned: else they would turn up wherever a library goes through a list with "for … in"
for (const [name, value] of Object.entries(missing))
  if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value })
