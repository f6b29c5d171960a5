/*
 * Shortens identity, bank and mobile numbers through one helper, which answers an empty value with
 * a fixed text and leaves a text with a star in it alone, so masking twice changes nothing.
 */
import { textOf } from '@/services/format/record.ts'

/** Numbers that staff need to recognise, not to read. The server may have masked them already. */
const masked = (text: string, none: string, mask: (text: string) => string) =>
  !text ? none : text.includes('*') ? text : mask(text)

/**
 * The ten stars are fixed, so a number of 13 characters comes out 18 long.
 */
export const maskIdCard = (value: unknown) =>
  masked(textOf(value), '未采集', (text) =>
    text.length > 12
      ? `${text.slice(0, 4)}${'*'.repeat(10)}${text.slice(-4)}`
      : `${text.slice(0, 2)}****${text.slice(-2)}`,
  )

export const maskBankCard = (value: unknown) =>
  masked(textOf(value), '未采集', (text) => {
    const digits = text.replace(/\s/g, '')
    return digits.length > 4 ? `**** **** **** ${digits.slice(-4)}` : `**** ${digits}`
  })

export const maskMobile = (value: unknown) =>
  masked(textOf(value), '无手机号', (text) =>
    text.length < 7 ? text : `${text.slice(0, 3)}****${text.slice(-4)}`,
  )
