/*
 * Turns counts of seconds and bytes into short display texts; `countOf` first makes absent,
 * unreadable or negative values 0.
 */
import { twoDigits } from './number.ts'
import { countOf } from './record.ts'

/** "03:20", "01:00:00" */
export function formatClockDuration(seconds: unknown): string {
  // Rounding comes before the split into parts: 3599.6 becomes 3600 and "01:00:00", where rounding
  // the seconds alone would show 60.
  const whole = Math.round(countOf(seconds))
  const parts = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60]
  return parts
    .slice(parts[0] ? 0 : 1)
    .map(twoDigits)
    .join(':')
}

/** "500 KB", "1.0 MB", "2.00 GB" */
export function formatFileSize(bytes: unknown): string {
  const size = countOf(bytes)
  const megabytes = size / 1_048_576
  if (!size) return '0 MB'
  if (megabytes >= 1024) return `${(megabytes / 1024).toFixed(2)} GB`
  return megabytes >= 1 ? `${megabytes.toFixed(1)} MB` : `${(size / 1024).toFixed(0)} KB`
}
