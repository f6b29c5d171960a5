/*
 * Words the message that goes out with the scoring link, and the hint for its code. Both name the
 * passcode only when it is required and not empty; lines that don't apply are dropped.
 */
import { SCORE_TITLE, type ScoreConfig } from './scoreConfig.ts'

/** What judges are told together with the link. */
export function buildJudgeShareMessage(link: string, config: ScoreConfig, activityName: string): string {
  const title = config.title || SCORE_TITLE
  return [
    activityName ? `【${activityName}】${title}` : `【${title}】`,
    '诚邀各位评委老师点击下方链接或扫码进行现场打分：',
    link,
    config.needVerifyCode && config.verifyCode && `打分口令：${config.verifyCode}`,
    config.needApply && '提示：本场打分仅限已报名评委参与',
  ]
    .filter(Boolean)
    .join('\n')
}

export const judgeCodeHint = ({ needVerifyCode, verifyCode }: ScoreConfig) =>
  needVerifyCode && verifyCode
    ? `评委微信扫码打分 · 固定口令：${verifyCode}`
    : '评委微信扫一扫进入现场打分页 · 长按可保存转发'
