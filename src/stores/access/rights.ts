/**
 * Defines the modules and permissions that can be granted at a conference and answers lookups
 * about them. One constant table is the source: the code types are derived from it at compile
 * time, and the catalogue is built from it when the module loads, then indexed by module code and
 * by full permission code. A full permission code is the module, a colon and the key in the table.
 * The lists of sensitive and cautioned codes are checked against the derived type, and sensitivity
 * is copied into the catalogue.
 */
export type ModuleTier = 'CORE' | 'ADDON' | 'OPT_IN'

/** In the order in which grants are shown */
export const tierLabels: Record<ModuleTier, string> = {
  CORE: '核心基础（Core 4）',
  ADDON: '商业增值（Addon）',
  OPT_IN: '高阶按需（Opt-in）',
}

/**
 * The shape that the table is checked against. The check uses satisfies, so the table keeps its
 * literal keys, which the types below need; annotating it with a Record of this type would widen
 * them to string.
 */
interface ModuleRow {
  name: string
  desc: string
  tier: ModuleTier
  /** Belongs to the whole tenant, never granted in a single conference */
  tenantOnly?: boolean
  /**
   * The key is the part of the permission code after the colon, the value is the name on display:
   * settle under core_ops gives core_ops:settle.
   */
  perms: Record<string, string>
}

/** What a conference's staff can be given, module by module. Nothing else is a right. */
const table = {
  core_site: {
    name: '微官网与基础配置',
    desc: '会议基础信息编辑、微官网建站装修、底部导航、浏览统计、短链与推广二维码',
    tier: 'CORE',
    perms: {
      edit: '会议基础信息与配置',
      cms: '微官网与导航装修',
      promo: '短链与推广二维码',
    },
  },
  core_apply: {
    name: '报名表单与订单',
    desc: '报名通道与表单字段配置、邀请码管理、参会名单与报名订单、退费审批及发票行程采集',
    tier: 'CORE',
    perms: {
      config: '报名通道与表单配置',
      order: '报名名单与订单管理',
      refund: '报名退费审批',
      invoice_trip: '发票采集与参会行程',
    },
  },
  core_schedule: {
    name: '会场与学术日程',
    desc: '会场基础配置、主分会场管理、学术专题与详细议程编排',
    tier: 'CORE',
    perms: {
      venue: '会场管理',
      agenda: '学术专题与日程编排',
    },
  },
  core_ops: {
    name: '会务统筹与基础数据',
    desc: '单场会议功能开关、工作人员协同授权、操作导出审计与会议财务结算',
    tier: 'CORE',
    perms: {
      staff: '工作人员管理',
      module_auth: '会议功能授权配置',
      audit: '操作与导出审计日志',
      settle: '会议结算管理',
    },
  },
  guest_fee: {
    name: '特邀专家与劳务签署',
    desc: '特邀专家库维护、差旅交通、劳务确认、手写电子签字、确认函PDF模板与高敏批量导出',
    tier: 'ADDON',
    perms: {
      guest: '特邀专家档案管理',
      trip: '专家行程与机票管理',
      payout: '劳务费核算与打款台账',
      pdf_template: 'PDF签字模板配置',
      export_pdf: '劳务费PDF确认函导出',
    },
  },
  paper: {
    name: '学术征文与评审全套',
    desc: '征文活动配置、在线投稿管理、评审专家指派、评审打分与统计报告',
    tier: 'ADDON',
    perms: {
      call: '征文活动配置',
      submission: '在线投稿管理',
      review: '专家评审与打分',
      stats: '征文统计报告',
    },
  },
  hotel: {
    name: '酒店住宿与分房管理',
    desc: '酒店房型库存与价格调控、订房订单、白名单配额、自动/手动分房与入住对账',
    tier: 'ADDON',
    perms: {
      room_stock: '酒店房型与库存管理',
      order: '订房订单管理',
      assign: '分房与房号管理',
      settlement: '入住事件与结算对账',
    },
  },
  onsite_sign: {
    name: '现场签到胸牌餐票大屏',
    desc: '现场电子签到、胸牌模板与打印、餐票核销、现场异常事件上报与实时数据大屏',
    tier: 'ADDON',
    perms: {
      checkin: '现场电子签到',
      badge: '胸牌模板与打印管理',
      meal: '餐票配置与核销',
      exception: '现场异常事件协同',
      dashboard: '会议实时数据大屏',
    },
  },
  shuttle: {
    name: '接送机车队调度',
    desc: '专家抵离大交通聚类、车队调度看板、运力车辆池管理与接机志愿者协同',
    tier: 'ADDON',
    perms: {
      dashboard: '抵离调度看板',
      fleet: '车队与运力池管理',
    },
  },
  seat: {
    name: '3D会场排座与席位卡',
    desc: '可视化会场排座编排、嘉宾席位指派、扫码查座与席位卡导出',
    tier: 'ADDON',
    perms: {
      manage: '排座编排与席位卡管理',
    },
  },
  live_vod: {
    name: '直播与录播回放',
    desc: '视频推流直播、互动页签、学时观看统计、录播回放视频库及云端存储管理',
    tier: 'ADDON',
    perms: {
      live: '视频直播与互动页签',
      vod: '录播视频库与回放管理',
      cloud_delete: '阿里云VOD云端物理删除',
    },
  },
  sms_mail: {
    name: '短信与邮件通知中台',
    desc: '多场景短信通知、模板报备、批量群发催缴、上行回复与邮件通知中台',
    tier: 'ADDON',
    perms: {
      send: '短信群发与发送记录',
      template: '短信模板与签名管理',
      mail: '邮件群发通知',
    },
  },
  exam_eval: {
    name: '考卷扫码评分与满意度',
    desc: '在线考核问卷、现场扫码评分、满意度评价模板与汇总报告',
    tier: 'ADDON',
    perms: {
      exam: '在线考卷与考试管理',
      score: '会议扫码评分',
      survey: '满意度评价与汇总报告',
    },
  },
  exhibitor_biz: {
    name: '展商赞助与队伍提成',
    desc: '展商赞助管理、代表队成员组织及工作人员业绩提成核算发放',
    tier: 'ADDON',
    perms: {
      exhibitor: '展商与赞助商管理',
      team: '代表队与成员管理',
      commission: '提成核算与打款发放',
    },
  },
  photo_live: {
    name: '照片直播与人脸找图',
    desc: '会议云相册上传、AI人脸寻图与现场照片直播分享',
    tier: 'ADDON',
    perms: {
      manage: '照片直播相册管理',
    },
  },
  vod_training: {
    name: '录播培训与学考闭环',
    desc: '录播防快进防倍速、单视频进度追踪、按序解锁、未学完禁考与培训考核总台账',
    tier: 'OPT_IN',
    perms: {
      config: '录播培训模式配置',
      manage: '培训考核台账与进度管理',
      export: '培训考核台账导出',
    },
  },
  stage_studio: {
    name: '播控台与多厅试片中枢',
    desc: 'Velmora单会场 PPT 播控台、专家自助交件与多会场试片中枢分发',
    tier: 'OPT_IN',
    perms: {
      basic: '单会场PPT播控台',
      multi_hall: '多会场试片中枢分发',
    },
  },
  ai_poster: {
    name: '智能海报与视觉工坊',
    desc: 'AI分层可编辑海报、日程/专家/邀请函/交通/图文长图、参会证书与AI串场PPT（按需显式勾选）',
    tier: 'OPT_IN',
    perms: {
      studio: 'AI海报工坊',
      schedule: '日程与图文长图工坊',
      guest: '专家阵容与个人海报',
      invite_traffic: '邀请函与交通指引卡',
      certificate: '参会证书合成中心',
      slide: 'AI串场PPT工坊',
    },
  },
  ai_copilot: {
    name: 'AI智能会务助手与知识库',
    desc: 'AI会务助手对话执行、会务简报与风险预警、会议知识库与后勤FAQ智能问答',
    tier: 'OPT_IN',
    perms: {
      assistant: 'AI会务智能助手',
      briefing: 'AI简报与风险预警',
      kb_faq: '会议知识库与后勤FAQ',
    },
  },
  activity_group: {
    name: '会议项目分组',
    desc: '会议系列/项目彩色分组标签、列表胶囊筛选、统计联动与批量归组（仅租户级开通）',
    tier: 'OPT_IN',
    tenantOnly: true,
    perms: {
      manage: '会议项目分组管理',
    },
  },
} as const satisfies Record<string, ModuleRow>

/**
 * A module added to the table widens this union by itself, and PermCode with it.
 */
export type ModuleCode = keyof typeof table
/**
 * Builds the codes module by module, then indexes the result by its own keys to get one flat
 * union. For shuttle that yields shuttle:dashboard and shuttle:fleet but not shuttle:meal, so a
 * misspelt or misplaced code in a typed list fails to compile.
 */
export type PermCode = {
  [Module in ModuleCode]: `${Module}:${keyof (typeof table)[Module]['perms'] & string}`
}[ModuleCode]

/** Never given along with their module: each is granted by itself. */
const sensitivePermCodes = [
  'guest_fee:export_pdf',
  'live_vod:cloud_delete',
  'exhibitor_biz:commission',
  'vod_training:config',
  'vod_training:manage',
  'vod_training:export',
  'stage_studio:multi_hall',
  'ai_poster:studio',
  'ai_poster:schedule',
  'ai_poster:guest',
  'ai_poster:invite_traffic',
  'ai_poster:certificate',
  'ai_poster:slide',
  'ai_copilot:assistant',
  'ai_copilot:briefing',
] as const satisfies PermCode[]
/** Whoever grants these is warned. */
export const cautionPermCodes: readonly string[] = [
  ...sensitivePermCodes,
  'core_apply:refund',
  'guest_fee:payout',
] satisfies PermCode[]

/**
 * The list is widened to strings because includes on the literal tuple would refuse an arbitrary
 * string. A code that isn't listed, also one unknown here, counts as not sensitive.
 */
export const isSensitivePerm = (code: string) => (sensitivePermCodes as readonly string[]).includes(code)

/** The server's catalogue may hold permissions that this version doesn't know. */
export interface PermCatalogEntry {
  code: string
  /**
   * Stays a known module even where the permission's own code is just a string.
   */
  moduleCode: ModuleCode
  name: string
  sensitive: boolean
}

export interface ModuleCatalogEntry {
  code: ModuleCode
  name: string
  desc: string
  tier: ModuleTier
  tenantOnly: boolean
  /**
   * Lower numbers come first. Built-in modules count from 1 in table order, so hotel, the seventh,
   * has 7; an entry from the server may carry another number.
   */
  sort: number
  perms: PermCatalogEntry[]
}

/**
 * Rests on Object.entries keeping the order in which the keys are written: moving a module in the
 * table renumbers those it passes. seat, for example, becomes an entry with sort 10 and the single
 * permission seat:manage, not sensitive.
 */
export const moduleCatalog: ModuleCatalogEntry[] = Object.entries<ModuleRow>(table).map(
  ([code, { perms, tenantOnly = false, ...row }], index) => ({
    code: code as ModuleCode,
    ...row,
    tenantOnly,
    sort: index + 1,
    perms: Object.entries(perms).map(([perm, name]) => ({
      code: `${code}:${perm}`,
      moduleCode: code as ModuleCode,
      name,
      sensitive: isSensitivePerm(`${code}:${perm}`),
    })),
  }),
)

/** Names under which invites and older grants know a module */
const olderCodes: Record<string, ModuleCode> = {
  service_fee: 'guest_fee',
  sign_in: 'onsite_sign',
  sms: 'sms_mail',
  logistics: 'exam_eval',
}

/**
 * Keyed by plain strings so that text from outside can be looked up without a cast. The map holds
 * the same objects as moduleCatalog, so changing a found entry would change the catalogue itself.
 */
const modules = new Map<string, ModuleCatalogEntry>(moduleCatalog.map((entry) => [entry.code, entry]))
/**
 * Full codes keep equal keys of different modules apart, such as core_apply:order and hotel:order.
 */
const perms = new Map(moduleCatalog.flatMap((entry) => entry.perms.map((perm) => [perm.code, perm])))

/**
 * Today's codes win; older names are tried after them. For sms the first lookup fails, olderCodes
 * gives sms_mail, and that entry is returned. A code found in neither place yields undefined.
 */
export const findCatalogModule = (code: string) => modules.get(code) ?? modules.get(olderCodes[code] ?? '')
export const findCatalogPerm = (code: string) => perms.get(code)
/**
 * Gives the built-in name, for older codes too; an unknown code is returned as it came.
 */
export const moduleDisplayName = (code: string) => findCatalogModule(code)?.name ?? code
