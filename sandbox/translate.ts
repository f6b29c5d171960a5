import { on } from './core.ts'

const known: Record<string, string> = {
  临床研究: 'Clinical Research',
  基础研究: 'Basic Research',
  病例报告: 'Case Report',
  护理研究: 'Nursing Research',
}

/** No interpreter: what it doesn't know only looks translated. */
on('POST /sys/ai/translate', ({ body: { text } }) => ({ translatedText: known[text] ?? `English: ${text}` }))
