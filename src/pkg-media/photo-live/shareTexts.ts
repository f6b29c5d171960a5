/** Ready-made words for a chat */
export const buildPhotoAudienceShareText = (name: string, link: string, faceSearch: boolean) =>
  [
    `【${name} · 现场照片直播】`,
    `精彩花絮与高清原图实时更新${faceSearch ? '（支持 AI 自拍一键找自己）' : ''}，点击链接即可浏览并免费下载：`,
    link,
  ].join('\n')

/**
 * Without a pin the line tells the photographer that the code takes effect once an administrator
 * has set it; the link is still given.
 */
export const buildPhotographerShareText = (name: string, link: string, pin: string) =>
  [
    `【${name} · 现场摄影师免登快传】`,
    '请用微信或手机浏览器打开下方专属链接，输入口令即可直接批量上传现场照片：',
    `快传口令：${pin || '待管理员在「相册设置」中配置后生效'}`,
    `快传入口：${link}`,
  ].join('\n')
