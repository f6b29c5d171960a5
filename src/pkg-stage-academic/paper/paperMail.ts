/** Mails to authors and reviewers, in the order in which they are offered. */
export const paperMailTemplates = [
  {
    code: 'PAPER_ACCEPT',
    name: '论文录用通知函',
    desc: '下发录用结果、交流形式并自动附带电子录用函',
    audience: 'paper',
  },
  {
    code: 'PAPER_REVISION',
    name: '论文退修意见通知',
    desc: '汇总评审专家修改意见通知作者修改重提',
    audience: 'paper',
  },
  {
    code: 'PAPER_SUBMIT_CONFIRM',
    name: '投稿收到回执',
    desc: '向作者发送收稿确认与后续评审进度说明',
    audience: 'paper',
  },
  {
    code: 'PAPER_REJECT',
    name: '未录用感谢信',
    desc: '礼貌通知未录用结果并诚邀参会现场交流',
    audience: 'paper',
  },
  {
    code: 'PAPER_REVIEWER_ASSIGN',
    name: '审稿分配通知',
    desc: '向评审专家发送在线审稿入口链接与待审篇数提醒',
    audience: 'reviewer',
  },
] as const

export const isValidEmail = (text: string) =>
  /^[A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}$/.test(text.trim())
