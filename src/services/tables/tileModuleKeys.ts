import { tileModelOf } from './tileModel.ts'

/** What tiles are about. Icons are drawn for these, and most open a page of the attendee site by themselves. */
const modules = {
  welcome: ['欢迎致辞'],
  intro: ['会议简介'],
  organization: ['组织架构'],
  invitation: ['邀请函'],
  announcement: ['大会公告'],
  notice: ['参会须知'],
  apply: ['参会报名', 'applyIndex'],
  sign: ['参会签到', 'applySign'],
  mine: ['个人中心', 'meMine'],
  schedule: ['会议议程', 'schedulesIndex'],
  topics: ['会议主题汇总', 'topicsOverview'],
  experts: ['嘉宾列表', 'schedulesExperts'],
  expert_confirm: ['专家信息确认', 'expertIndexCheck'],
  paper: ['论文投稿', 'paperIndex'],
  poster: ['壁报交流', 'posterList'],
  live: ['会议直播', 'livesIndex'],
  photo: ['照片直播', 'photoLiveIndex'],
  exam: ['考试问卷', 'examIndex'],
  hotel: ['酒店预订', 'hotelIndex'],
  venue: ['会场信息'],
  traffic: ['交通导航', 'divNav'],
  pickup: ['接送站安排', 'applyPickup'],
  seat: ['座位查询', 'divZuowei'],
  dining: ['会议餐饮'],
  merchant: ['展商列表', 'merchantIndex'],
  credit: ['学分查询'],
  certificate: ['电子证书'],
  invoice: ['发票申请', 'applyInvoice'],
  download: ['资料下载'],
  contact: ['联系我们'],
} satisfies Record<string, [name: string, route?: string]>

export type TileModuleKey = keyof typeof modules

/** In the order in which icon libraries show them. `model` is empty where a tile holds a text of its own. */
export const cmsModulePresets = (Object.entries(modules) as [TileModuleKey, string[]][]).map(
  ([key, [name = '', route]]) => ({ key, name, model: route ? tileModelOf(route) : '' }),
)

/** The first that the model names decides. */
const byRoute: [RegExp, TileModuleKey][] = [
  [/applyIndex|applyProxyList/, 'apply'],
  [/topicsOverview/, 'topics'],
  [/schedulesIndex/, 'schedule'],
  [/expertIndexCheck|expertServicefeeCheck/, 'expert_confirm'],
  [/schedulesExperts/, 'experts'],
  [/hotelIndex/, 'hotel'],
  [/livesIndex/, 'live'],
  [/paperIndex/, 'paper'],
  [/posterList/, 'poster'],
  [/examIndex/, 'exam'],
  [/merchantIndex|merchantNewIndex/, 'merchant'],
  [/photoLiveIndex/, 'photo'],
  [/applyPickup/, 'pickup'],
  [/divNav/, 'traffic'],
  [/divZuowei|divTeamMemberQuery/, 'seat'],
  [/meMine/, 'mine'],
  [/applyInvoice/, 'invoice'],
  [/applySign/, 'sign'],
]

/** Else the first that fits the title: 风采展示 is about speakers, not about posters. */
const byTitle: [RegExp, TileModuleKey][] = [
  [/欢迎|致辞|寄语/, 'welcome'],
  [/邀请/, 'invitation'],
  [/组织|架构|委员会|主办|机构/, 'organization'],
  [/^(?!.*(讲者|嘉宾|专家)).*(简介|介绍|概况|背景|关于)/s, 'intro'],
  [/^(?!.*须知).*(报名|注册|参会|缴费)/s, 'apply'],
  [/学分/, 'credit'],
  [/证书/, 'certificate'],
  [/公告|通知/, 'announcement'],
  [/须知|指南|说明/, 'notice'],
  [/主题汇总|专题汇总/, 'topics'],
  [/日程|议程|排期|时间/, 'schedule'],
  [/信息确认|专家确认|讲者确认|劳务/, 'expert_confirm'],
  [/嘉宾|讲者|专家|学者|主讲|风采/, 'experts'],
  [/照片|相册|云摄影|掠影/, 'photo'],
  [/直播|回放|视频|线上会场/, 'live'],
  [/酒店|住宿|预订|预定|房/, 'hotel'],
  [/接站|送站|接送|班车/, 'pickup'],
  [/会场介绍|会场信息|场馆|平面图/, 'venue'],
  [/交通|导航|路线|地址|乘车|会场位置/, 'traffic'],
  [/征文|论文|投稿|摘要/, 'paper'],
  [/壁报|展板|回顾|风采展示/, 'poster'],
  [/考试|问卷|调查|测评|考核/, 'exam'],
  [/展商|展厅|赞助|合作|企业/, 'merchant'],
  [/餐饮|用餐|宴会|晚宴|午餐/, 'dining'],
  [/座位|桌次|席位|名录/, 'seat'],
  [/个人中心|我的|订单/, 'mine'],
  [/发票|报销/, 'invoice'],
  [/签到|报到|胸牌/, 'sign'],
  [/下载|资料|手册|文件|附件/, 'download'],
  [/联系|会务|客服|电话|咨询/, 'contact'],
]

/** What a tile is about, to go by its model or else its title. */
export function inferTileModuleKey(title = '', model = ''): TileModuleKey {
  const found = byRoute.find(([route]) => route.test(model)) ?? byTitle.find(([words]) => words.test(title))
  return found?.[1] ?? 'intro'
}
