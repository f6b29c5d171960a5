/*
 * Supplies extra fields for four halls, keyed by hall id. It is a function, so each call builds
 * new objects and works out the times from the day of that call. The halls differ in which fields
 * they have, so a reader of the result has to expect absent ones.
 */
import { stamp } from './core.ts'

/**
 * Ends in a slash because a stream's key is appended directly, as in the `pushUrl` of 10012; hall
 * 10011 gives base and key in separate fields.
 */
const push = 'rtmp://push.yunshan.example/live/'
const pull = 'https://play.yunshan.example/live/'

/** What halls are besides a name, by their ids: live rooms, with a gate or a training. */
export const hallFields = (): Record<number, object> => ({
  10011: {
    isLive: 1,
    playStatus: 1,
    liveType: 1,
    liveTime: stamp(0, '09:00:00'),
    advice: '欢迎收看本次会议直播',
    notify: '下午的病例讨论 14:00 开始，请提前 5 分钟进入直播间',
    notifyTime: stamp(0, '13:55:00').replaceAll('-', '/'),
    showWatchTime: 1,
    showVirtualPv: 1,
    showRefreshBtn: 1,
    showBackBtn: 0,
    showAd: 0,
    showEnterNotify: 1,
    enterNotifyInterval: 8,
    pushKey: 'kzn-10011',
    obsPushUrl: push,
    obsPushSecretKey: 'kzn-10011?auth_key=4f1c9a',
    pushWhipUrl: 'https://whip.yunshan.example/live/kzn-10011',
    pushArtcUrl: 'artc://push.yunshan.example/live/kzn-10011?auth_key=4f1c9a',
    playArtcUrl: 'artc://play.yunshan.example/live/kzn-10011',
    pushExpiredTime: stamp(3, '23:59:59').replaceAll('-', '/'),
    signPopupEnabled: 1,
    signPopupMode: 2,
    signPopupTriggerScope: 1,
    signPopupGraceSeconds: 60,
    signPopupTip: '',
    pvCount: 12_345,
    uvCount: 4218,
    virtualPvCount: 0,
    mulity: 1,
  },
  10012: {
    isLive: 1,
    playStatus: 2,
    liveType: 0,
    vodTrainingMode: 1,
    pushKey: 'kzn-10012',
    pushUrl: `${push}kzn-10012?auth_key=77aa01`,
    playUrl: `${pull}kzn-10012.m3u8`,
    pvCount: 120,
    uvCount: 64,
    virtualPvCount: 880,
  },
  10013: { isLive: 0, playStatus: 0, vodTrainingMode: 1, liveTime: stamp(0, '14:00:00') },
  10021: { isLive: 1, playStatus: 2, liveType: 0, vodTrainingMode: 1, pushKey: 'kzn-10021' },
})
