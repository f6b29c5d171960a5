/** The inputs by which one signs in or joins, with what the phone's keyboard needs to know. */
export const mobileInput = {
  placeholder: '请输入 11 位手机号',
  autocomplete: 'tel-national',
}
export const smsCodeInput = {
  type: 'tel',
  maxlength: 6,
  placeholder: '6 位验证码',
  autocomplete: 'one-time-code',
  enterkeyhint: 'go',
} as const
export const inviteCodeInput = {
  placeholder: '输入或扫描邀请码（如 STF...）',
  autocomplete: 'off',
  autocapitalize: 'characters',
  enterkeyhint: 'next',
} as const
