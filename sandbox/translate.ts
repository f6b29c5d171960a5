import { on } from './core.ts'

const known: Record<string, string> = {
  临床研究: 'Clinical Research',
  基础研究: 'Basic Research',
  病例报告: 'Case Report',
  护理研究: 'Nursing Research',
  临江生物: 'Linjiang Biotech',
}

/** No interpreter: what it doesn't know only looks translated. Those of exhibitors come in a code fence. */
on('POST /sys/ai/translate', ({ body: { text, scene = '', contentType = 'text' } }) => {
  const translated = known[text] ?? `English: ${text}`
  const isFenced = scene.startsWith('merchant_')
  return { translatedText: isFenced ? `\`\`\`${contentType}\n${translated}\n\`\`\`` : translated }
})
