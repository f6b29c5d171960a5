import { listActivities, type MadeActivity } from '@/services/api/activities.ts'
import { cleanFormId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { isUnconfirmed, unlessDenied } from '@/services/request.ts'

/** Every conference of an account whose name or code holds this. */
export const readActivities = (appid: string, query: Row = {}): Promise<Row[]> =>
  readAll(
    async (range) => {
      const { page, list } = await listActivities({ ...query, appid, ...range }, appid)
      return page ?? { list }
    },
    (row) => cleanFormId(row.id),
  )

/** The id, wherever the reply has it. */
export const extractCreatedActivityId = ({ activityId, id, activity, data }: MadeActivity) =>
  [activityId, id, activity?.id, data?.id, data?.activityId].map(cleanFormId).find(Boolean) ?? ''

/** How a conference is found again: by its own code; without one by its name, among those that are new */
interface Marks {
  appid: string
  name: string
  code?: string
}

async function findActivity({ appid, name, code }: Marks, known: string[] = []) {
  const rows = await readActivities(appid, code ? { code } : { name })
  return rows
    .filter((row) => (code ? textOf(row.code) === code : textOf(row.name) === name))
    .find(({ id }) => !known.includes(cleanFormId(id)))
}

export interface NewActivity {
  /** Empty: the reply didn't say, and it wasn't found */
  id: string
  code: string
  name: string
}

/** Nothing here can delete a conference: one whose reply was lost is looked for before another is made. */
export function makesActivities<Form>() {
  let unsure: { marks: Marks; known: string[]; form: Form; found?: NewActivity } | undefined

  /** The one that an earlier press has made in this account after all, and the form that it was made of. */
  async function findLost(appid: string): Promise<(NewActivity & { form: Form }) | undefined> {
    if (unsure?.marks.appid !== appid) return undefined
    const sent = unsure
    if (!sent.found) {
      const row = await findActivity(sent.marks, sent.known)
      // The code may be a colleague's by now
      if (!row || textOf(row.name) !== sent.marks.name) return undefined
      // Kept: it may be given another name next
      sent.found = { id: cleanFormId(row.id), code: textOf(row.code), name: sent.marks.name }
    }
    return { ...sent.found, form: sent.form }
  }

  async function make(marks: Marks, form: Form, send: () => Promise<MadeActivity>): Promise<NewActivity> {
    // Whoever may create one needn't see all others
    const before = marks.code ? [] : await unlessDenied(readActivities(marks.appid, { name: marks.name }))
    const known = (before ?? []).map(({ id }) => cleanFormId(id))
    try {
      const reply = await send()
      const id = extractCreatedActivityId(reply)
      const found = id || !marks.code ? undefined : await findActivity(marks).catch(() => undefined)
      return {
        id: id || cleanFormId(found?.id),
        code: textOf(reply.activityCode) || textOf(reply.activity?.code) || (marks.code ?? ''),
        name: textOf(reply.activityName) || marks.name,
      }
    } catch (error) {
      if (isUnconfirmed(error)) unsure = { marks, known, form }
      throw error
    }
  }

  return { findLost, make, forget: () => void (unsure = undefined) }
}
