/*
 * Loads one dossier, first by the combined call and, where order or attendee is missing, by single
 * calls whose results are laid over what was gathered. Errors are held back while another source
 * may still deliver.
 */
import type { PageState } from '@/components/page/usePage.ts'
import { getApplyUserInfoAdmin } from '@/services/api/apply.ts'
import { getAttendeeDossier } from '@/services/api/workbench.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { searchOrder } from '../apply-orders/orderSearch.ts'
import { toDossier, type Dossier } from './dossier.ts'

/**
 * The dossier as the backend gathers it. Where that fails or lacks the order or the attendee, they are asked for one by
 * one, at each load anew. Undefined: there is none.
 */
export async function readDossier(
  page: PageState,
  wanted: { id: string; orderSn: string },
): Promise<Dossier | undefined> {
  const { id, orderSn } = wanted
  const { at } = page
  let failure: unknown
  // Keeps the first error only and resolves to undefined, so a failed call reads like an empty
  // answer.
  const missed = (error: unknown) => void (failure ??= error)

  const gathered =
    page.activityId && id
      ? (await getAttendeeDossier(page.activityId, id, orderSn || undefined, at).catch(missed))?.data
      : undefined
  const whole = toDossier(gathered ?? {}, { isWhole: !!gathered })
  if (whole.hasOrder && whole.hasPerson) return whole
  const isWhole = whole.hasOrder || whole.hasPerson

  const info = await getApplyUserInfoAdmin(id || '0', orderSn || undefined, at).catch(missed)
  const activityUser = info?.activityUserEntity ?? (gathered?.activityUser as Row | undefined)
  // Built after the attendee is known, whose order id and mobile can help to find the order when
  // no id was given.
  const about = {
    id: id || normalizeId(activityUser?.orderId),
    orderSn,
    mobile: textOf(activityUser?.mobile),
  }
  const order =
    whole.hasOrder || !page.activityId ? gathered?.order : (await searchOrder(page, about).catch(missed))?.row
  const found = toDossier(
    {
      ...gathered,
      order,
      activityUser,
      formConfigs: info?.applyActivityConfigEntities ?? gathered?.formConfigs,
      extraAnswers: info?.extraConfig ?? gathered?.extraAnswers,
    },
    { isWhole },
  )
  if (found.hasOrder || found.hasPerson) return found
  // Thrown only when neither order nor attendee turned up; with one of them found, a failed call
  // goes unreported.
  if (failure) throw failure
  return undefined
}
