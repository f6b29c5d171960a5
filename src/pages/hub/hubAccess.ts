/*
 * Decides which modules a user sees from the account's and role's permissions and the server's
 * list of modules. The list narrows first, with some entries bringing related modules along;
 * permissions are then matched against each module's patterns. Nothing is stored here: `useHub`
 * gathers the rights and asks for one key at a time.
 */
import { matchesPlatformPerms } from '@/stores/access/decision.ts'
import type { HubModuleKey } from './hubTables.ts'

/** What decides while the rights in the conference aren't enforced. */
export interface LegacyRights {
  /** Sees everything */
  all: boolean
  /**
   * Has an effect only together with a non-empty `visibleModules`; it then opens listed badge
   * printing without a permission.
   */
  isVerifierOnly: boolean
  /** Of the account, the conference and the role; empty when nothing is known */
  permissions: string[]
  /** Empty: the server doesn't choose */
  visibleModules: string[]
}

/**
 * Shared by several modules below, so a pattern added here opens all of them.
 */
const applying = ['activity:activityuserapplyorder*', 'apply:*']
const settling = ['activity:activitysettle*']
const evaluating = ['activity:activityevaluation*', 'activity:evaluationtemplate*']

/** Any of these opens the module; "*" stands for whatever follows. */
const permissionsFor: Record<HubModuleKey, string[]> = {
  microsite: ['cms:*', 'activity:activity:*'],
  apply: applying,
  applyChannels: applying,
  proxyApply: applying,
  exhibitor: ['merchant:*'],
  exam: ['exam:*'],
  schedule: ['place:*'],
  guest: ['activity:activityguest:list*'],
  serviceFee: ['activity:activityguest:servicefee*'],
  paper: ['paper:*'],
  meetingScore: ['activity:meetingscore*', 'meetingscorerecord*'],
  sign: ['activity:activityusersign*'],
  meal: ['activity:activitymealticket*', 'mealticket*'],
  badge: ['activity:activitybadge*'],
  exception: ['activity:activityexceptionevent*'],
  stage: ['place:*'],
  liveStream: ['place:*'],
  photoLive: ['photolive:*'],
  vodTraining: ['place:*'],
  hourLog: ['place:*'],
  hotel: ['hotel:*'],
  shuttle: ['activity:shuttle*', 'activity:activityguesttrip*'],
  seat: ['seat:*'],
  staff: ['activity:activityrole*'],
  invoice: ['activity:activityinvoicecollect*', 'invoice:*', ...applying],
  activitySettle: [...settling, ...evaluating],
  evaluation: ['price:*', ...settling, ...evaluating],
  payLog: ['price:*', 'sys:paylog*', ...settling],
  financeCenter: ['price:*', ...settling, ...evaluating],
  messages: ['sms:*', 'activity:activitynotify*', 'activitynotify*'],
  ossLibrary: ['sys:oss:*'],
  auditLog: ['sys:bizoperationlog*', 'price:*', ...settling],
}

/** Entries of the server's list that bring other modules along. */
const broughtBy: Partial<Record<HubModuleKey, string[]>> = {
  serviceFee: ['guest'],
  applyChannels: ['apply'],
  proxyApply: ['apply'],
  payLog: ['activitySettle'],
  financeCenter: ['activitySettle'],
  exam: ['examScore'],
  meetingScore: ['examScore'],
  evaluation: ['activitySettle', 'examScore'],
  hourLog: ['vodTraining', 'liveStream'],
}

/**
 * Open without a permission, but a non-empty list from the server must still name them.
 */
const onSite: HubModuleKey[] = ['sign', 'meal', 'exception']
const forVerifiers: HubModuleKey[] = [...onSite, 'badge']
/** A list that names them isn't enough: they show money */
const needPermission: HubModuleKey[] = ['serviceFee', 'payLog', 'financeCenter', 'evaluation']

/**
 * The order of the checks matters: leaders pass before the list is read, and the list can close a
 * module before permissions could open it.
 */
export function isVisibleByRole(key: HubModuleKey, rights: LegacyRights): boolean {
  const { all, isVerifierOnly, permissions, visibleModules } = rights
  if (all) return true
  const chosen = visibleModules.length > 0
  // With only "apply" listed, `applyChannels` passes through `broughtBy`, while `paper` is closed
  // whatever the permissions say.
  if (chosen && ![key, ...(broughtBy[key] ?? [])].some((listed) => visibleModules.includes(listed)))
    return false
  if (onSite.includes(key) || (chosen && isVerifierOnly && forVerifiers.includes(key))) return true
  // No permissions at all means nothing is known, so the module stays open, except one that shows
  // money when the server sent a list. With a list of just `activitySettle`, that module opens and
  // `payLog` doesn't.
  if (!permissions.length) return !(chosen && needPermission.includes(key))
  // From here a pattern has to match: "price:finance:list" opens `payLog` through "price:*".
  return matchesPlatformPerms(permissions, permissionsFor[key])
}
