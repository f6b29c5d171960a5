/*
 * Gives talkIn single agenda lines, each with a time put in front, and checks which words become
 * title, speakers and units. Fields that a case doesn't name are ignored.
 */
import { expect, it } from 'vitest'
import { talkIn } from './agendaImport.ts'

/**
 * One name without blanks and one with a blank that must not split it.
 */
const [wang, muller] = [{ name: '王伟' }, { name: 'Ingeborg Müller' }]

it.each([
  ['瓣膜病 TAVR 治疗进展 王 伟、Ingeborg Müller', '瓣膜病 TAVR 治疗进展', [wang, muller]],
  ['介入时机（王伟 ETH Zürich）', '介入时机', [{ ...wang, unit: 'ETH Zürich' }]],
  [
    'AI 辅助诊断 王伟 (ETH, Zürich), Ingeborg Müller',
    'AI 辅助诊断',
    [{ ...wang, unit: 'ETH, Zürich' }, muller],
  ],
  ['Circular Polymers  Ingeborg Müller', 'Circular Polymers', [muller]],
  ['Circular Polymers\tIngeborg Müller\tETH', 'Circular Polymers', [{ ...muller, unit: 'ETH' }]],
  ['Coffee Break', 'Coffee Break', []],
])('reads title and speakers of 「%s」', (text, speechTopic, speakers) =>
  expect(talkIn(`09:00-09:30 ${text}`, 1, '2027/01/03')).toMatchObject({ speechTopic, speakers }),
)
