/**
 * What experts do in the agenda. The server's words mislead: a topic's "speakers" chair it, a talk's "speakers" host it.
 * `${key}Ids` lists an expert's ids in records that are sent; the people themselves come in one of `members`.
 */
export const agendaRoles = [
  { key: 'topicSpeaker', of: 'topic', label: '主席', members: ['activitySpeakers', 'topicSpeakers'] },
  { key: 'topicGuest', of: 'topic', label: '主持', members: ['activityGuests', 'topicGuests'] },
  { key: 'topicDiscuss', of: 'topic', label: '讨论', members: ['activityDiscuss', 'topicDiscuss'] },
  { key: 'scheduleGuest', of: 'schedule', label: '讲者', members: ['activityGuests', 'scheduleGuests'] },
  {
    key: 'scheduleSpeaker',
    of: 'schedule',
    label: '主持',
    members: ['activitySpeakers', 'scheduleSpeakers'],
  },
  { key: 'scheduleDiscuss', of: 'schedule', label: '讨论', members: ['activityDiscuss', 'scheduleDiscuss'] },
] as const

export type AgendaRole = (typeof agendaRoles)[number]
export type AgendaRoleKey = AgendaRole['key']

/** The experts of a topic or a schedule item, as it is sent */
export type RoleIds<Of extends AgendaRole['of']> = Partial<
  Record<`${Extract<AgendaRole, { of: Of }>['key']}Ids`, string[]>
>

export const rolesOf = <Of extends AgendaRole['of']>(of: Of) =>
  agendaRoles.filter((role) => role.of === of) as Extract<AgendaRole, { of: Of }>[]
