// All that Chrome and Android WebView 103 to 109 lack. Shut out, such a phone would keep the scans that wait on it
const list = Array.prototype

list.toSorted ??= function (this: unknown[], compare) {
  return [...this].sort(compare)
}
list.toReversed ??= function (this: unknown[]) {
  return [...this].reverse()
}
list.toSpliced ??= function (this: unknown[], ...change: [start: number, count: number]) {
  const copy = [...this]
  copy.splice(...change)
  return copy
}
