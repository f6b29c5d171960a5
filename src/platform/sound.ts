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
  // What the screen says comes first
  if (!audio) await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  const asked = performance.now()
  const speaker = (audio ??= new AudioContext())
  const waves = beeps.map(([frequency]) => {
    const wave = new OscillatorNode(speaker, { type: 'square', frequency }) // small speakers play no soft wave
    wave.connect(new GainNode(speaker, { gain: 0.4 })).connect(speaker.destination)
    return wave
  })
  await speaker.resume() // waits while the browser keeps the page silent
  if (performance.now() - asked > 300) return
  waves.forEach((wave, n) => {
    const [, from, length] = beeps[n]!
    const start = speaker.currentTime + from / 1000
    wave.start(start)
    wave.stop(start + length / 1000)
  })
}

/** For pages that scan: the first tone keeps a cheap phone busy for a third of a second, so a silent one goes ahead. */
export const prepareTones = () => void play([[0, 0, 0]]).catch(() => {})

// A page is silent until it is touched, and again after it was in the background
addEventListener('click', () => void audio?.resume(), true)
