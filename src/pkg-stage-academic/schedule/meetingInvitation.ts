import { meetingPlatformDomains } from '@/services/settings.ts'

/** What people need to join an online meeting; each text may be empty. */
interface MeetingEntry {
  meetingPlatform: string
  meetingNo: string
  meetingPassword: string
  meetingUrl: string
}

type Platform = keyof typeof meetingPlatformDomains
export const meetingPlatforms = Object.keys(meetingPlatformDomains) as Platform[]

const links = /https?:\/\/[^\s<>"'）)】，。；;！!]+/gi

/** Numbers end with their line: digits of the next one aren't theirs. */
const number = String.raw`(\d[\d \t-]{6,20}\d)`
const labelled = [
  new RegExp(String.raw`腾讯会议\s*:\s*${number}`),
  new RegExp(String.raw`(?:会议号|会议\s*ID|会议编号|房间号|Meeting\s*ID)\s*[:\s]\s*${number}`, 'i'),
]
const alone = [/(?:^|[\s:])(\d{3}[ \t-]\d{3}[ \t-]\d{3,5})(?=$|[\s,。;])/m, /^(\d{8,12})$/]

const passcode = String.raw`([\w@#*.-]{2,32})`
const passcodes = [
  new RegExp(String.raw`(?:密码|Passcode|Password)[ \t]*:[ \t]*${passcode}`, 'i'),
  new RegExp(String.raw`(?:(?:会议|入会|参会)密码|Passcode|Password)[ \t]+${passcode}`, 'i'),
]

const matchIn = (patterns: RegExp[], text: string, fits = (_found: string) => true) =>
  patterns.map((pattern) => pattern.exec(text)?.[1] ?? '').find((found) => found && fits(found)) ?? ''

const hasMeetingDigits = (found: string) => /^(\D*\d){8,13}\D*$/.test(found)

const isOn = (platform: Platform, text: string) =>
  meetingPlatformDomains[platform].some((domain) => text.toLowerCase().includes(domain))

/** The first that the text names by word or link; most invitations come from the first one. */
const signs: [Platform, RegExp][] = [
  ['腾讯会议', /腾讯会议/],
  ['Zoom', /\bzoom\b/i],
  ['飞书会议', /飞书/],
  ['钉钉会议', /钉钉/],
]
const detectMeetingPlatform = (text: string) =>
  signs.find(([platform, word]) => word.test(text) || isOn(platform, text))?.[0] ?? '腾讯会议'

/** Reads an invitation as people paste it. Undefined: there is nothing in it to join by. */
export function parseMeetingInvitation(pasted: string): MeetingEntry | undefined {
  const text = pasted.normalize('NFKC').trim() // full-width digits and colons
  const found = pasted.match(links) ?? [] // a plain comma may belong to it, a Chinese one ends it
  const link = found.find((one) => meetingPlatforms.some((platform) => isOn(platform, one))) ?? found[0]
  const meetingUrl = link?.replace(/[.,:?：？]+$/, '') ?? ''
  const meetingNo = (matchIn(labelled, text, hasMeetingDigits) || matchIn(alone, text)).replace(/\s+/g, ' ')
  const meetingPassword = matchIn(passcodes, text)
  if (!meetingUrl && !meetingNo && !meetingPassword) return undefined
  return { meetingPlatform: detectMeetingPlatform(text), meetingNo, meetingPassword, meetingUrl }
}
