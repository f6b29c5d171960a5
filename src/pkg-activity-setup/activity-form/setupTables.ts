/** What a conference can begin with, and what a copy takes along. */

export interface ActivityBuildPreset {
  key: string
  name: string
  tag: string
  desc: string
  templateCode: string
  /**
   * One of the values in pcTemplateOptions. The type is a plain string, so a mismatch isn't caught
   * when compiling.
   */
  pcTemplateId: string
  /** The content template whose name holds one of these, the first before the others */
  templateKeywords: string[]
  /** "functional": only the tiles that open a module */
  sectionMode: 'all' | 'functional'
  isCountdown: number
  liveNeedApply: number
}

/**
 * Spread first in each preset, so a preset can override a value by naming it again.
 */
const usual = { templateCode: '11', isCountdown: 1, liveNeedApply: 1 }

/**
 * Keyword order matters: the first word that any template name holds wins, and with no match the
 * first template is taken. With "functional", six tiles of which two have a model leave those two
 * selected; four tiles or fewer all stay selected.
 */
export const activityBuildPresets: readonly ActivityBuildPreset[] = [
  {
    ...usual,
    key: 'academic_annual',
    name: '标准学术年会',
    tag: '推荐',
    pcTemplateId: 'academic',
    desc: '经典九宫格微官网，完整保留议程、报名、嘉宾、酒店等核心板块',
    templateKeywords: ['医学', '学术', '年会', '综合', '标准'],
    sectionMode: 'all',
  },
  {
    ...usual,
    key: 'online_webinar',
    name: '线上直播峰会',
    tag: '线上直播',
    pcTemplateId: 'minimal',
    desc: '聚焦报名、议程、大会直播与专家风采，适合云端学术研讨',
    templateKeywords: ['在线', '直播', 'Webinar', '云端'],
    sectionMode: 'functional',
  },
  {
    ...usual,
    key: 'salon_forum',
    name: '精简研讨沙龙',
    tag: '轻量化',
    pcTemplateId: 'minimal',
    desc: '轻量化清爽排布，适合专题培训、科室沙龙与巡讲场次',
    templateKeywords: ['研讨', '沙龙', '极简', '精简'],
    sectionMode: 'all',
  },
]

export const pcTemplateOptions = [
  { value: 'academic', label: '学术双栏旗舰 (Academic)' },
  { value: 'minimal', label: '经典清新研讨 (Minimal)' },
]

/**
 * 0 is a real choice here, so a test for truthiness would mistake it for a missing value.
 */
export const liveRoomSkinOptions = [
  { value: 0, label: '默认模板' },
  { value: 1, label: '淡紫色模板' },
  { value: 2, label: '清新蓝模板' },
  { value: 3, label: '樱花粉模板' },
  { value: 4, label: '薄荷绿模板' },
]

/**
 * The literal keys become the switches of the copy form and the fields of its request, so a new
 * row here extends both. Without "as const" they would widen to string and CopyModules would lose
 * its names. Rows of group "core" start switched on, those of "ext" off.
 */
export const activityCopyModules = [
  {
    key: 'copyChannels',
    group: 'core',
    label: '报名通道及表单配置',
    desc: '复制通道层级、价格阶梯与表单字段，已报人数自动归零',
  },
  {
    key: 'copyPlaces',
    group: 'core',
    label: '会场与直播间设置',
    desc: '复制各分会场与直播间配置，自动生成全新推流密钥防串流',
  },
  {
    key: 'copyMerchants',
    group: 'core',
    label: '赞助商与合作机构',
    desc: '复制赞助商、合作伙伴与参展企业展示档案',
  },
  {
    key: 'copyHotels',
    group: 'ext',
    label: '酒店合作与房型设置',
    desc: '复制合作酒店、房型价格与每日库存，占用人数自动归零',
  },
  {
    key: 'copySchedules',
    group: 'ext',
    label: '日程安排与演讲主题',
    desc: '复制会场主题、日程节点与时间表，自动重映射至新分会场',
  },
  {
    key: 'copyGuests',
    group: 'ext',
    label: '专家嘉宾与讲者库',
    desc: '复制专家档案，若同时勾选日程将自动级联绑定演讲节点',
  },
  {
    key: 'copyMealTickets',
    group: 'ext',
    label: '门票与餐票规则定义',
    desc: '复制电子餐票/门票发放规则并匹配新通道，核销记录归零',
  },
] as const

/** What a copy keeps of the pictures and texts beside its live rooms */
export const liveTabCopyModes = [
  {
    value: 'fixed_only',
    label: '保留展厅/LOGO（推荐）',
    tip: '自动保留「线上展厅 / LOGO展示 / 品牌 / 赞助」等固定图文，清空「会议议程 / 专家简介」等每场变化的图文，避免漏换上一场讲者图。',
  },
  {
    value: 'all',
    label: '全部保留',
    tip: '完整保留所有自定义直播标签（含展厅、议程、专家简介等）的图文图片与链接，适合同内容复播场次。',
  },
  {
    value: 'none',
    label: '全部置空',
    tip: '仅复制直播间标签名称与排序结构，所有自定义图文与链接置空，适合全新策划场次。',
  },
]

/**
 * The first is the fallback for a group without a colour, so the list can't be empty. Each has to
 * be # and six hex digits, or groupFault turns it down.
 */
export const activityGroupColors = [
  '#409EFF',
  '#67C23A',
  '#E6A23C',
  '#F56C6C',
  '#909399',
  '#9B59B6',
  '#1ABC9C',
  '#E67E22',
  '#2C3E50',
  '#00B894',
  '#0984E3',
  '#6C5CE7',
]
