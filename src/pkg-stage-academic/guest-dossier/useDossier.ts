import { computed, reactive, ref, toRef, watch } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import { currentPage } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { topPage } from '@/platform/pages.ts'
import { readActivityConfig } from '@/services/activityConfig.ts'
import { guestInfo, guestTopicAndSchedule } from '@/services/api/experts.ts'
import { getGuestDossier } from '@/services/api/workbench.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isPermissionDeniedError } from '@/services/request.ts'
import { useExpertRights } from '../experts/useExpertRights.ts'
import { toDossier } from './dossier.ts'
import { toInvitationConfig } from './invitation.ts'
import { toAcademicTasks } from './tasks.ts'

/** One expert: all that the conference knows of them, and the rights to change it. */
function dossierCenter() {
  const own = currentPage()
  const page = usePage({
    start: () => reload(),
    // Meanwhile a talk may have been moved, or a trip booked
    show: () => reload({ quiet: true }),
    pull: () => reload(),
    hide: () => void (plain.value = false),
  })
  const id = normalizeId(page.query.guestId) || normalizeId(page.query.id)
  /** Numbers of cards and documents are shown in full, until the page is left */
  const plain = ref(false)

  /** Both replies are replaced together: an old card number never stands beside new figures. */
  const record = useLoad(async () => {
    let isDenied = false
    const [{ data = {} }, full] = await Promise.all([
      getGuestDossier(page.activityId, id, page.at),
      guestInfo(id, page.at).then(
        ({ activityGuest, data }) => activityGuest ?? data,
        (error: unknown) => void (isDenied = isPermissionDeniedError(error)),
      ),
    ])
    return { ...toDossier(data, full), isDenied }
  })

  const settings = useLoad(async () => toInvitationConfig(await readActivityConfig(page.activityId, page.at)))

  /** Some dossiers come without them */
  const tasks = useLoad(async () => {
    const { result, data } = await guestTopicAndSchedule(id, page.at)
    return toAcademicTasks(result ?? data)
  })
  watch(toRef(record, 'value'), (now) => now && !now.tasks.length && tasks.reload({ quiet: true }))

  const known = computed(() => !!page.activityId && !!id)
  async function reload(how?: { quiet: true }) {
    if (!known.value) return
    void settings.reload({ quiet: true })
    await record.reload(how)
  }

  /** As everything is now: whatever changes money or the person begins with it. Some may do so without their record. */
  async function fresh() {
    if (!(await record.reload({ quiet: true }))) throw record.error ?? new Error('专家档案加载失败，请重试')
    const now = record.value!
    if (!now.record && !now.isDenied) throw new Error('专家完整资料加载失败，请稍后重试')
    return now
  }
  /** With their record: else a card number could be written over unseen, or paid to. */
  async function whole() {
    const now = await fresh()
    if (!now.record) throw new Error('当前账号无权查看专家完整资料')
    return now
  }

  return reactive({
    page,
    id,
    known,
    record,
    settings,
    tasks,
    plain,
    reload,
    fresh,
    whole,
    rights: useExpertRights(page),
    /** One write at a time */
    busy: ref(false),
    library: useLibraryPick(() => page.at),
    name: computed(() => record.value?.name ?? ''),
    /** Nothing has been opened over it, and it wasn't left */
    isOnTop: () => topPage.value === own,
  })
}

export type DossierCenter = ReturnType<typeof dossierCenter>

export const { start: startDossier, use: useDossier } = sharedByPage(dossierCenter)
