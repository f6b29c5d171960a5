import { readFirst } from './buildFiles.ts'

const RATE = 16_000 // Hz, as speech recognition wants it
const LONGEST = 60_000 // ms

const troubles: Record<string, string> = {
  NotFoundError: '未找到可用的麦克风',
  NotReadableError: '麦克风正被其他应用占用',
}

/**
 * Records speech until the signal ends it, a minute at most, as a WAV file. Answers undefined when it ended before
 * anything was heard.
 */
export async function recordSpeech(signal: AbortSignal): Promise<File | undefined> {
  const stream = await openMicrophone()
  try {
    const heard = await listen(stream, signal)
    return heard.length
      ? new File([wavHeader(heard), ...heard], 'voice.wav', { type: 'audio/wav' })
      : undefined
  } finally {
    stream.getTracks().forEach((track) => track.stop())
  }
}

const openMicrophone = async () => {
  try {
    return await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })
  } catch (cause) {
    // Without https there is no `mediaDevices` at all
    throw new Error(troubles[(cause as Error).name] ?? '', { cause })
  }
}

async function listen(stream: MediaStream, signal: AbortSignal) {
  const heard: Int16Array<ArrayBuffer>[] = []
  const context = new AudioContext({ sampleRate: RATE })
  try {
    const worklet = new URL('./recorderWorklet.js', import.meta.url).href
    await readFirst(worklet)
    await context.audioWorklet.addModule(worklet)
    const recorder = new AudioWorkletNode(context, 'recorder', {
      channelCount: 1,
      channelCountMode: 'explicit',
    })
    recorder.port.onmessage = ({ data }: MessageEvent<Float32Array>) =>
      heard.push(Int16Array.from(data, (sample) => Math.max(-1, Math.min(1, sample)) * 0x7fff))
    // Only what leads to the loudspeaker runs; the recorder itself is silent
    context.createMediaStreamSource(stream).connect(recorder).connect(context.destination)
    void context.resume() // some browsers begin silent
    await new Promise((resolve) => {
      if (signal.aborted) resolve(undefined)
      for (const end of [signal, AbortSignal.timeout(LONGEST)]) end.addEventListener('abort', resolve)
    })
    return heard
  } finally {
    await context.close()
  }
}

/** One channel of 16 bits */
function wavHeader(heard: Int16Array[]) {
  const bytes = heard.reduce((sum, { byteLength }) => sum + byteLength, 0)
  const word = (letters: string) => new Uint32Array(new TextEncoder().encode(letters).buffer)[0]!
  return new Uint32Array([
    word('RIFF'),
    36 + bytes,
    word('WAVE'),
    word('fmt '),
    16,
    1 + (1 << 16),
    RATE,
    RATE * 2,
    2 + (16 << 16),
    word('data'),
    bytes,
  ])
}
