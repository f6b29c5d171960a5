import type { PageState } from '@/components/page/usePage.ts'
import { useShareLink } from '@/components/useShareLink.ts'
import { guestCopyProfileLink, guestCopyServiceFeeLink } from '@/services/api/expertNotices.ts'
import { joined } from '@/services/format/facts.ts'
import { textOf } from '@/services/format/record.ts'
import type { Expert } from './expert.ts'
import { extractShareLink } from './shareLink.ts'

/** Pages on the attendee site that belong to one expert: the profile, and the fee to be signed for */
const kinds = {
  profile: { what: '专属资料采集码', badge: '专家资料填报', ask: guestCopyProfileLink },
  fee: { what: '专属劳务签字码', badge: '专属劳务签字', ask: guestCopyServiceFeeLink },
}

interface Words {
  /** What the expert is asked to do, unless the server has words of its own */
  request: (conference: string) => string
  /** There is no link */
  missing: string
  failed: string
}

/** An expert's personal link as a code, with a message to send along: `QrShareSheet` shows its `sheet`. */
export function useExpertLink(page: PageState) {
  const share = useShareLink()

  function show(
    kind: keyof typeof kinds,
    { id, name, unit, duties }: Pick<Expert, 'id' | 'name' | 'unit' | 'duties'>,
    { request, missing, failed }: Words,
  ) {
    const { what, badge, ask } = kinds[kind]
    const subtitle = joined(unit, duties) || '特邀专家'
    return share.open(
      { title: `${name || '专家'} · ${what}`, subtitle, badge },
      async () => {
        const reply = await ask([id], page.at)
        const url = extractShareLink(reply)
        if (!url) throw new Error(missing)
        const message = textOf(reply.result) || textOf(reply.link)
        const own = `尊敬的${name}教授您好，${request(page.name || '本次会议')}：\n${url}`
        return { url, shareMessage: message && message !== url ? message : own }
      },
      failed,
    )
  }
  return Object.assign(share, { show })
}
