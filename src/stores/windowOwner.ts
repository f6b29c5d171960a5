import { ref } from 'vue'
import { forgetPages } from '@/platform/pages.ts'
import { readJson, writeJson } from '@/platform/storage.ts'
import type { SessionUser } from '@/services/api/account.ts'
import { normalizeId } from '@/services/format/id.ts'
import { getServerName } from '@/services/request.ts'
import { forgetWindow, getToken, readSessionRecord, sessionKeys } from '@/services/session.ts'
import { writeStoredSession } from './authSession.ts'

/** Of the window: who had it last */
const OWNER = 'kzn_mobile_window_signed_in'

/** Whoever has signed in, as they are known again */
interface SignIn {
  /** A number made of the token: it says nothing of it, and changes with it */
  session: number
  /** Their id on each server that has taken the session: on any other, the same id is somebody else's */
  userIds: Record<string, string>
}

type User = Pick<SessionUser, 'userId'> | null | undefined

const sessionOf = (token: string) =>
  [...token].reduce((sum, letter) => (sum * 31 + letter.codePointAt(0)!) | 0, 0)

const isKnownAs = ({ userIds }: SignIn, userId: string, server: string) =>
  userId !== '' && userIds[server] === userId

const isSame = (one: SignIn, other: SignIn) =>
  one.session === other.session ||
  Object.entries(one.userIds).some(([server, userId]) => isKnownAs(other, userId, server))

function write(signIn: SignIn) {
  writeStoredSession({ signIn })
  return signIn
}

/** Whoever is signed in, in whichever window, or was last. */
function readSignIn(): SignIn {
  const kept = readSessionRecord<SignIn>(sessionKeys.signIn)
  const session = sessionOf(getToken())
  if (kept.userIds && (!session || session === kept.session)) return kept as SignIn
  // An older build has let them in. Written at once: the address may change
  const { userId } = readSessionRecord<SessionUser>(sessionKeys.user)
  return write({ session, userIds: { [getServerName()]: normalizeId(userId) } })
}

/**
 * Whose window is this? What is half-written in it, and the tenant and conference chosen in it, are for nobody else,
 * in whichever window they sign in.
 */
export function createWindowOwner() {
  let owner = readSignIn()
  const last = readJson(OWNER, 'window') as SignIn | null
  if (last && !isSame(last, owner)) forgetWindow() // reopened after somebody else had signed in
  take(owner)

  /** Rises when somebody else takes the window over */
  const number = ref(0)

  function take(signIn: SignIn) {
    owner = signIn
    writeJson(OWNER, owner, 'window')
  }

  /** False: somebody else has signed in, here or in another window, and finds nothing of the one before. */
  function stays(): boolean {
    const session = sessionOf(getToken())
    if (!session || session === owner.session) return true
    const before = owner
    take(readSignIn())
    if (!before.session || isSame(before, owner)) return true
    number.value++
    forgetWindow()
    forgetPages()
    return false
  }

  /** Nobody else has signed in since, in another window. */
  const isLast = () => isSame(owner, readSignIn())

  const find = (user: User, server: string) =>
    [owner, readSignIn()].find((one) => isKnownAs(one, normalizeId(user?.userId), server))

  /** Whoever `server` has let in is the one who has this window. */
  function isBack(user: User, server: string): boolean {
    const known = find(user, server)
    return known !== undefined && isSame(known, owner)
  }

  /** `server` has let somebody in. */
  function signIn(token: string, user: User, server: string) {
    const userIds = find(user, server)?.userIds ?? { [server]: normalizeId(user?.userId) }
    write({ session: sessionOf(token), userIds })
  }

  /** `server` has taken the owner's session, wherever it began, and says who they are. */
  function confirm(user: User, server: string) {
    const { session, userIds } = readSignIn()
    if (user) take(write({ session, userIds: { ...userIds, [server]: user.userId } }))
  }

  return { number, stays, isLast, isBack, signIn, confirm }
}
