/*
 * Turns native video events into the single outcome of a `show` call. A request passes the
 * platform, busy and readiness checks, then waits in `video`, which runs the native start and is
 * settled by the callback, by a failed start or by the timeout. These paths share that one wait,
 * so settling it is also what lets the next request through.
 */
import {
  installNativeCallback,
  NativeApplication,
  parseNativeAnswer,
  readMessage,
  tapAdnBridge,
} from './native/NativeBridge';
import { NativeEventWait } from './native/NativeEventWait';
import type { RewardedAdAdapter, RewardedAdOutcome } from './RewardedAdService';

const MAX_VIDEO_MS = 120_000;

function warn(message: string, ...details: unknown[]): void {
  console.warn(`[TapAdnRewardedAdAdapter] ${message}`, ...details);
}

/** Plays rewarded videos in the Android application, one at a time. Only a video watched to its end is "completed". */
export class TapAdnRewardedAdAdapter implements RewardedAdAdapter {
  readonly platform = 'app';
  private readonly video = new NativeEventWait<RewardedAdOutcome>(MAX_VIDEO_MS);

  constructor() {
    installNativeCallback('__tapAdnRewardedCallback', json => this.handleNativeCallback(json));
  }

  async show(placement: string): Promise<RewardedAdOutcome> {
    if (!NativeApplication.isAndroid) return 'failed';
    // A second caller is refused instead of being handed the running promise, since one
    // `completed` would then answer two requests. Nothing is awaited between this check and
    // `begin`.
    if (this.video.promise) {
      warn('已有正在进行的激励广告请求。');
      return 'failed';
    }
    if (!this.isReady(placement)) return 'failed';
    return this.video.begin(
      () => this.start(placement),
      () => this.giveUp(),
    );
  }

  handleNativeCallback(json: string): void {
    // Stays `failed` for an error event, an unknown type and unreadable JSON, so only an explicit
    // `completed` can lead to a reward.
    let outcome: RewardedAdOutcome = 'failed';
    try {
      const event = parseNativeAnswer(json);
      if (event.type === 'completed' || event.type === 'cancelled') outcome = event.type;
      else if (readMessage(event)) warn(readMessage(event));
    } catch (error) {
      warn('无法解析 TapADN 原生回调。', error);
    }
    // An event that arrives before this video has started belongs to the previous one and must not earn a reward.
    if (this.video.hasStarted) this.video.finish(outcome);
  }

  /**
   * Runs before the wait begins, so a refusal leaves nothing pending. The reason goes only to the
   * log; the caller just sees `failed`.
   */
  private isReady(placement: string): boolean {
    if (!tapAdnBridge.isAvailable) {
      warn('TapADN Android 桥接不可用。');
      return false;
    }
    try {
      if (!tapAdnBridge.isTrue('hasRewardedSpaceId')) {
        warn(`激励视频广告位 ID 为空，拒绝发放奖励。 placement=${placement}`);
        return false;
      }
      if (!tapAdnBridge.isTrue('isConfigured')) {
        const missing = tapAdnBridge.readText('getConfigurationError');
        warn(`TapADN 配置不完整：${missing || '请填写 TapADN 媒体信息和激励视频广告位 ID。'}`);
        return false;
      }
      return true;
    } catch (error) {
      warn('检查 TapADN 原生配置失败。', error);
      return false;
    }
  }

  private start(placement: string): void {
    try {
      tapAdnBridge.call('showRewardedVideoAd', placement);
    } catch (error) {
      warn('启动 TapADN 激励广告失败。', error);
      // No event can be expected after a start that threw; without this the caller would wait for
      // the full 120 seconds.
      this.video.finish('failed');
    }
  }

  private giveUp(): void {
    warn('激励广告加载或播放超时。');
    try {
      tapAdnBridge.call('cancelRewardedVideoAd');
    } catch (error) {
      warn('清理超时的原生广告请求失败。', error);
    }
    // Stands outside the `try`, so the wait ends even when the native cancel throws.
    this.video.finish('failed');
  }
}
