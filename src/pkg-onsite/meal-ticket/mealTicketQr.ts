import { joined } from '@/services/format/facts.ts'
import {
  isGeneral,
  mealHolder,
  mealTicketUserStatus,
  shortMealDateTime,
  type MealTicketUser,
} from './mealTickets.ts'

/** A ticket to be shown at the canteen or forwarded: its code, and the words that go with it. */
export function mealTicketQr(ticket: MealTicketUser, conference: string) {
  const { ticketName, mobile, usedCount, availableCount, startTime, endTime, venueLocation } = ticket
  const url = `mealTicket?token=${ticket.qrCodeToken}`
  const holder = joined(mealHolder(ticket), !isGeneral(ticket) && mobile)
  return {
    title: ticketName,
    subtitle: `${holder} · 已用 ${usedCount}/${availableCount} 次`,
    badge: mealTicketUserStatus(ticket).label,
    url,
    shareMessage: [
      `【${conference}】电子餐票`,
      `餐次：${ticketName}`,
      `持票人：${holder}`,
      startTime && `用餐时间：${shortMealDateTime(startTime)} ~ ${shortMealDateTime(endTime)}`,
      venueLocation && `用餐地点：${venueLocation}`,
      `核销码：${url}`,
    ]
      .filter(Boolean)
      .join('\n'),
  }
}
