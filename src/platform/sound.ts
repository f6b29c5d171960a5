import { vibrate } from './vibration.ts'

/** Pitch in Hz, start and length in ms */
type Beep = [pitch: number, from: number, length: number]

const tones = {
  success: [[1320, 0, 130]],
  warning: [
    [880, 0, 80],
    [880, 140, 80],
  ],
  error: [[300, 0, 280]],
} satisfies Record<string, Beep[]>

/** Confirms or rejects a read, for hand and ear. */
export function playScanTone(kind: keyof typeof tones) {
  vibrate(kind === 'success' ? 'short' : 'long')
  play(tones[kind]).catch(() => {}) // a silent device still scans
}

let audio: AudioContext | undefined

async function play(beeps: Beep[]) {
  // The first tone keeps a cheap phone busy for a third of a second: what the screen says comes first
  if (!audio) await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  const asked = performance.now()
  audio ??= new AudioContext()
  await audio.resume() // waits while the browser keeps the page silent
  if (performance.now() - asked > 300) return
  for (const [pitch, from, length] of beeps) {
    const start = audio.currentTime + from / 1000
    const end = start + length / 1000
    const tone = new OscillatorNode(audio, { type: 'square', frequency: pitch }) // small speakers play no soft wave
    tone.connect(new GainNode(audio, { gain: 0.4 })).connect(audio.destination)
    tone.start(start)
    tone.stop(end)
  }
}

// A page is silent until it is touched, and again after it was in the background
addEventListener('click', () => void audio?.resume(), true)
