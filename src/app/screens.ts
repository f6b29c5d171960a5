/*
 * Maps route paths to functions that fetch the page on demand. The keys are typed as `RoutePath`
 * without `LOGIN`, so with literal paths the type checker reports both a route that lacks its page
 * and a key that is no route. Since each `import()` stands inside an arrow function, loading this
 * table loads no page; the request goes out when a loader is called. The import paths are written
 * out as literals because bundlers need that to split pages into chunks. Key and folder may
 * differ: `pkg-stage-academic/schedule/ai-import` is served from `agenda-import`, and
 * `pkg-ops-biz/exam-score/index` from the `exam` folder, so don't derive one from the other.
 */
import type { Component } from 'vue'
import type { LOGIN, RoutePath } from '@/platform/routes.ts'

/**
 * Has to be a function, not a promise: `import()` starts as soon as it is evaluated, so a table of
 * bare promises would request all pages at once. What arrives at run time is the module object
 * with the page under `default`, so a caller must unwrap it or pass the loader to something that
 * does, such as `defineAsyncComponent`. A later call after a successful one gets the same module
 * again without running its script twice. When the chunk can't be fetched the promise rejects, and
 * nothing here catches that, so it falls to the caller.
 */
type Load = () => Promise<Component>

/** What each route shows, in the order of the routes; a page's script loads when it is first opened. */
export const screens: Record<Exclude<RoutePath, typeof LOGIN>, Load> = {
  'pages/home/index': () => import('@/pages/home/HomePage.vue'),
  'pages/alerts/index': () => import('@/pages/alerts/AlertsPage.vue'),
  'pages/copilot/index': () => import('@/pages/copilot/CopilotPage.vue'),
  'pages/mine/index': () => import('@/pages/mine/MinePage.vue'),
  'pages/hub/index': () => import('@/pages/hub/HubPage.vue'),
  'pages/invite/join': () => import('@/pages/invite/InviteJoinPage.vue'),
  'pkg-onsite/sign-center/index': () => import('@/pkg-onsite/sign-center/SignCenterPage.vue'),
  'pkg-onsite/meal-ticket/index': () => import('@/pkg-onsite/meal-ticket/MealTicketPage.vue'),
  'pkg-onsite/badge-center/index': () => import('@/pkg-onsite/badge-center/BadgeCenterPage.vue'),
  'pkg-onsite/exception-event/index': () => import('@/pkg-onsite/exception-event/ExceptionEventPage.vue'),
  'pkg-onsite/staff-role/index': () => import('@/pkg-onsite/staff-role/StaffRolePage.vue'),
  'pkg-stage-academic/stage-console/index': () =>
    import('@/pkg-stage-academic/stage-console/StageConsolePage.vue'),
  'pkg-stage-academic/schedule/index': () => import('@/pkg-stage-academic/schedule/SchedulePage.vue'),
  'pkg-stage-academic/schedule/ai-import': () =>
    import('@/pkg-stage-academic/agenda-import/AgendaImportPage.vue'),
  'pkg-stage-academic/guest-crm/index': () => import('@/pkg-stage-academic/guest-crm/GuestCrmPage.vue'),
  'pkg-stage-academic/service-fee/index': () => import('@/pkg-stage-academic/service-fee/ServiceFeePage.vue'),
  'pkg-stage-academic/guest-dossier/index': () =>
    import('@/pkg-stage-academic/guest-dossier/GuestDossierPage.vue'),
  'pkg-stage-academic/paper/index': () => import('@/pkg-stage-academic/paper/PaperPage.vue'),
  'pkg-stage-academic/meeting-score/index': () =>
    import('@/pkg-stage-academic/meeting-score/MeetingScorePage.vue'),
  'pkg-logistics/hotel/index': () => import('@/pkg-logistics/hotel/HotelPage.vue'),
  'pkg-logistics/hotel/room-calendar': () =>
    import('@/pkg-logistics/hotel-calendar/HotelRoomCalendarPage.vue'),
  'pkg-logistics/hotel/whitelist': () => import('@/pkg-logistics/hotel-whitelist/HotelWhitelistPage.vue'),
  'pkg-logistics/hotel/create-order': () => import('@/pkg-logistics/hotel-booking/HotelCreateOrderPage.vue'),
  'pkg-logistics/hotel/handover-settle': () =>
    import('@/pkg-logistics/hotel-settlement/HotelHandoverSettlePage.vue'),
  'pkg-logistics/shuttle/index': () => import('@/pkg-logistics/shuttle/ShuttlePage.vue'),
  'pkg-logistics/seat/index': () => import('@/pkg-logistics/seat/SeatPage.vue'),
  'pkg-ops-biz/microsite/index': () => import('@/pkg-ops-biz/microsite/MicrositePage.vue'),
  'pkg-ops-biz/microsite/cms-editor': () => import('@/pkg-ops-biz/cms-editor/MicrositeCmsEditorPage.vue'),
  'pkg-ops-biz/apply/index': () => import('@/pkg-ops-biz/apply/ApplyPage.vue'),
  'pkg-ops-biz/apply/detail': () => import('@/pkg-ops-biz/apply-dossier/ApplyDetailPage.vue'),
  'pkg-ops-biz/exhibitor/index': () => import('@/pkg-ops-biz/exhibitor/ExhibitorPage.vue'),
  'pkg-ops-biz/exam/index': () => import('@/pkg-ops-biz/exam/ExamPage.vue'),
  'pkg-ops-biz/exam/questions': () => import('@/pkg-ops-biz/exam-questions/ExamQuestionsPage.vue'),
  'pkg-ops-biz/exam/results': () => import('@/pkg-ops-biz/exam-results/ExamResultsPage.vue'),
  'pkg-ops-biz/exam-score/index': () => import('@/pkg-ops-biz/exam/ExamScorePage.vue'),
  'pkg-ops-biz/mall/index': () => import('@/pkg-ops-biz/mall/MallPage.vue'),
  'pkg-ops-biz/messages/index': () => import('@/pkg-ops-biz/messages/MessagesPage.vue'),
  'pkg-media/photo-live/index': () => import('@/pkg-media/photo-live/PhotoLivePage.vue'),
  'pkg-media/live-stream/index': () => import('@/pkg-media/live-stream/LiveStreamPage.vue'),
  'pkg-media/vod-training/index': () => import('@/pkg-media/vod-training/VodTrainingPage.vue'),
  'pkg-media/oss-library/index': () => import('@/pkg-media/oss-library/OssLibraryPage.vue'),
  'pkg-media/hour-log/index': () => import('@/pkg-media/hour-log/HourLogPage.vue'),
  'pkg-finance/finance-cockpit/index': () => import('@/pkg-finance/finance-cockpit/FinanceCockpitPage.vue'),
  'pkg-finance/activity-settle/index': () => import('@/pkg-finance/activity-settle/ActivitySettlePage.vue'),
  'pkg-finance/invoice/index': () => import('@/pkg-finance/invoice/InvoicePage.vue'),
  'pkg-finance/audit-log/index': () => import('@/pkg-finance/audit-log/AuditLogPage.vue'),
  'pkg-finance/pay-log/index': () => import('@/pkg-finance/pay-log/PayLogPage.vue'),
  'pkg-finance/finance-center/index': () => import('@/pkg-finance/finance-center/FinanceCenterPage.vue'),
  'pkg-activity-setup/activity-form/index': () =>
    import('@/pkg-activity-setup/activity-form/ActivityFormPage.vue'),
  'pkg-activity-setup/apply-channels/index': () =>
    import('@/pkg-activity-setup/apply-channels/ApplyChannelsPage.vue'),
  'pkg-activity-setup/proxy-apply/index': () => import('@/pkg-activity-setup/proxy-apply/ProxyApplyPage.vue'),
}
