/*
 * Translates an older permission text into one of today's permissions. While the module loads, the
 * table is turned inside out: exact texts go into a map, those with a star into a list sorted by
 * length. mapLegacyPermission then tidies the text, drops what doesn't belong to a conference,
 * searches the map before the list, and lets the catalogue supply the module and the sensitive
 * flag. Both lookups must be filled and sorted before the first call, which loading the module
 * sees to.
 */
import { findCatalogPerm, type ModuleCode, type PermCode } from './rights.ts'

/**
 * The older permission texts that each permission stands for; a "*" at the end takes whatever follows. A whole text
 * counts before a beginning, a longer beginning before a shorter one.
 */
const covered: Record<PermCode, string> = {
  'core_site:edit': 'activity:activity:* activity:activityconfig:* activity:activityviewlog:*',
  'core_site:cms': 'cms:cms:* activity:activitybottom:* activity:activitynav:*',
  'core_site:promo': 'activity:shortlink:* wx:wxqrcode:* qrcode:code:*',
  'core_apply:config':
    'apply:applyactivitychannelconfig:* apply:applyactivityconfig:* apply:applyconfig:* apply:applyinvitecode:*',
  'core_apply:order': 'activity:activityuser:* activity:activityuserapplyorder:*',
  'core_apply:refund': 'activity:activityuserapplyorder:refund',
  'core_apply:invoice_trip': 'activity:activityusertrip:* activity:activityinvoicecollect:*',
  'core_schedule:venue':
    'place:placeactivity:list place:placeactivity:info place:placeactivity:save place:placeactivity:update place:placeactivity:delete',
  'core_schedule:agenda': 'place:placeactivitytopic*',
  'core_ops:staff': 'activity:activityrole:* activity:activitynotify:*',
  'core_ops:module_auth': 'activity:activitymodule:*',
  'core_ops:audit': 'activity:audit:* activity:activityaudit:*',
  'core_ops:settle': 'activity:activitysettle*',
  'guest_fee:guest': 'activity:guest:* activity:activityguest:*',
  'guest_fee:trip': 'activity:activityguesttrip:* activity:activityguestplane:*',
  'guest_fee:payout': 'activity:activityguest:servicefee activity:activityguest:servicefeenew',
  'guest_fee:pdf_template': 'activity:activityguest:pdftemplate activity:activitypdftemplate:*',
  'guest_fee:export_pdf': 'activity:activityguest:exportpdf log:logpdfservicefee:*',
  'paper:call': 'paper:*',
  'paper:submission': 'paper:submission:*',
  'paper:review': 'paper:reviewer:* paper:criteria:* paper:assignment:* paper:score:*',
  'paper:stats': 'paper:statistics:*',
  'hotel:room_stock': 'hotel:*',
  'hotel:order': 'hotel:hotelorder:* hotel:hotelorderdetail:*',
  'hotel:assign': 'hotel:hotelactivityroomassign:* hotel:hotelactivityroomnumber:*',
  'hotel:settlement': 'hotel:hotelroomstayevent:* hotel:handover:* hotel:settlement:*',
  'onsite_sign:checkin': 'activity:activityusersign:*',
  'onsite_sign:badge': 'activity:activitybadge*',
  'onsite_sign:meal': 'activity:activitymealticket:*',
  'onsite_sign:exception': 'activity:activityexceptionevent:*',
  'onsite_sign:dashboard': 'activity:dashboard:view activity:screen:*',
  'shuttle:dashboard': 'activity:activityshuttle:* activity:shuttle:*',
  'shuttle:fleet': 'activity:fleet:*',
  'seat:manage': 'seat:* activity:seat:*',
  'live_vod:live':
    'place:placeactivity:live place:placelivetabconfig:* place:placeactivityhourlog:* place:placeactivityviewlog:*',
  'live_vod:vod': 'place:placeactivityvideo:* place:vodstorage:*',
  'live_vod:cloud_delete': 'place:vodstorage:purge place:vodstorage:delete place:vodstorage:clouddelete',
  'sms_mail:send': 'sms:*',
  'sms_mail:template': 'sms:smstemplate:* sms:smssign:*',
  'sms_mail:mail': 'mail:*',
  'exam_eval:exam': 'exam:*',
  'exam_eval:score': 'activity:meetingscore*',
  'exam_eval:survey':
    'activity:activityevaluation:* activity:activityevaluationsummary:* activity:evaluationtemplate:*',
  'exhibitor_biz:exhibitor': 'merchant:*',
  'exhibitor_biz:team': 'activity:activityteammember:* activity:team:*',
  'exhibitor_biz:commission': 'activity:commission:*',
  'photo_live:manage': 'photolive:*',
  'vod_training:config': 'place:vodtraining:*',
  'vod_training:manage': 'place:vodtraining:manage',
  'vod_training:export': 'place:vodtraining:export',
  'stage_studio:basic': 'place:stage:* stage:*',
  'stage_studio:multi_hall': 'place:stage:multihall place:stage:multi_hall stage:multi_hall',
  'ai_poster:studio': 'ai:image:* ai:poster:*',
  'ai_poster:schedule': 'ai:poster:schedule',
  'ai_poster:guest': 'ai:poster:guest',
  'ai_poster:invite_traffic': 'ai:poster:invite_traffic',
  'ai_poster:certificate': 'ai:poster:certificate',
  'ai_poster:slide': 'ai:poster:slide',
  'ai_copilot:assistant': 'activity:aicopilot:* ai:copilot:*',
  'ai_copilot:briefing': 'activity:aicopilot:briefing',
  'ai_copilot:kb_faq': 'activity:ai:* activity:activityfaq:* activity:faq:*',
  'activity_group:manage': 'activity:activitygroup:*',
}

/**
 * From an older text to today's code. A text listed under two permissions would keep only the
 * later one.
 */
const whole = new Map<string, string>()
/**
 * A list and not a map, because a beginning can only be tried against the text, one after another.
 * The star is cut off, and what is left needn't end in a colon: place:placeactivitytopic also
 * takes place:placeactivitytopicschedule:save.
 */
const beginnings: { text: string; code: string }[] = []
for (const [code, texts] of Object.entries(covered)) {
  // Texts in the table must be parted by one space and written in small letters, since the lookup
  // lowers what it is given and would never meet a capital.
  for (const text of texts.split(' ')) {
    if (text.endsWith('*')) beginnings.push({ text: text.slice(0, -1), code })
    else whole.set(text, code)
  }
}
// The search stops at the first hit, so the longest must come first: hotel:hotelorder:list fits
// both "hotel:" and "hotel:hotelorder:", and has to end at hotel:order, not at hotel:room_stock.
// Two different beginnings of equal length can't both fit one text, so their order doesn't matter.
beginnings.sort((a, b) => b.text.length - a.text.length)

/** They belong to the account or the platform, not to a conference. */
const outside =
  /^(activity:activity:list$|(sys|mall|price|supplier|client|website|news|business|proxy):|wx:(wxaccount|wxmenu|wxuser|wxassets|msgreplyrule|msgtemplate|templatemsglog|wxmsg|article):|sms:aliyun:)/

/**
 * What a caller needs to treat the old text as a present grant; sensitive is the catalogue's word,
 * not the table's.
 */
interface MappedPermission {
  moduleCode: ModuleCode
  permCode: PermCode
  sensitive: boolean
}

/** The permission that an older text means today. */
export function mapLegacyPermission(legacyPerm: string): MappedPermission | undefined {
  // Activity:ActivityGuest:ExportPdf becomes activity:activityguest:exportpdf, which the map knows
  // as guest_fee:export_pdf.
  const text = legacyPerm.trim().toLowerCase()
  // Must come before the lookups, whose beginnings are wide: activity:activity:list would
  // otherwise turn into core_site:edit, and sms:aliyun:send into sms_mail:send. A lone star is not
  // carried over as a grant either.
  if (!text || text === '*' || outside.test(text)) return undefined
  // place:vodstorage:clouddelete is found whole and gives live_vod:cloud_delete;
  // place:vodstorage:recycle isn't in the map and falls to the beginning "place:vodstorage:",
  // which gives live_vod:vod.
  const code = whole.get(text) ?? beginnings.find((beginning) => text.startsWith(beginning.text))?.code
  // A text that already is one of today's codes stands for itself. Without this precedence
  // hotel:order would fit the beginning "hotel:" and come out as hotel:room_stock.
  const perm = findCatalogPerm(text) ?? findCatalogPerm(code ?? '')
  // When neither lookup leads to a catalogue entry, the answer is undefined, the same as for texts
  // that were turned away above.
  return perm && { moduleCode: perm.moduleCode, permCode: perm.code as PermCode, sensitive: perm.sensitive }
}
