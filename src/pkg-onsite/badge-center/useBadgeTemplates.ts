/*
 * Lists the badge templates of the desk's activity, proposes one for export, and sets the default
 * or publishes after a confirmation. Both actions use the desk's lock and reload the list
 * afterwards. As the proposal is computed from the rows, it follows a new default unless somebody
 * has chosen a template.
 */
import { computed, reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  listBadgePrintTemplates,
  publishBadgePrintTemplate,
  setDefaultBadgePrintTemplate,
} from '@/services/api/badges.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import type { BadgeDesk } from './badgeDesk.ts'
import { toBadgeTemplate, type BadgePrintTemplate } from './badgeModel.ts'

/** The conference's badge layouts. They are designed on a computer. */
export function useBadgeTemplates(desk: BadgeDesk) {
  const list = usePagedList({
    load: pagesOf(
      desk.page,
      (_query, at) => listBadgePrintTemplates(desk.page.activityId, at), // all at once
      toBadgeTemplate,
    ),
    key: ({ id }: BadgePrintTemplate) => id,
  })

  const chosenId = ref('')
  /** The one that a PDF export proposes first */
  const preferredId = computed({
    // The chosen template wins while it is in the list, then the default, then the first; an empty
    // list gives ''. If '5' was chosen but the rows are '3' and '4', with '4' the default, this is
    // '4'. The choice itself is kept, so '5' wins again once it is back in the list.
    get: () =>
      (
        list.rows.find(({ id }) => id === chosenId.value) ??
        list.rows.find(({ isDefault }) => isDefault) ??
        list.rows[0]
      )?.id ?? '',
    set: (id) => (chosenId.value = id),
  })

  // The reload matters here: isDefault in the rows decides preferredId when nothing is chosen.
  const setDefault = useAction(
    async ({ id }: BadgePrintTemplate) => {
      await setDefaultBadgePrintTemplate(id, desk.page.at)
      toastSuccess('已设为默认模板')
    },
    {
      ask: ({ name }) => ({
        title: '设为默认胸卡模板',
        content: `确认将「${name || '该模板'}」设为本场默认打印模板？`,
        confirmText: '设为默认',
      }),
      failed: '操作失败',
      cut: 28,
      lock: desk.lock,
      reload: list.reload,
    },
  )

  const publish = useAction(
    async ({ id }: BadgePrintTemplate) => {
      await publishBadgePrintTemplate(id, desk.page.at)
      toastSuccess('模板已发布')
    },
    {
      ask: ({ name }) => ({
        title: '发布胸卡模板新版本',
        content: `发布后现场打印与 PDF 导出将立即生效「${name || '该模板'}」的最新排版，确认发布？`,
        confirmText: '确认发布',
      }),
      failed: '发布失败',
      cut: 28,
      lock: desk.lock,
      reload: list.reload,
    },
  )

  return reactive({ list, preferredId, setDefault, publish })
}
