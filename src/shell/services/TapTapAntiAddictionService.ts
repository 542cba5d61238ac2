import { ListenerSet } from '../../base/ListenerSet';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  installNativeCallback,
  NativeApplication,
  parseNativeAnswer,
  readMessage,
  tapTapBridge,
} from './native/NativeBridge';
import { NativeEventWait } from './native/NativeEventWait';

export interface ComplianceGateResult {
  allowed: boolean;
  state: 'skipped' | 'authorized' | 'restricted' | 'error';
  /** Shown to the player; empty on platforms without a login. */
  message: string;
}

const MAX_LOGIN_MS = 120_000;
/** The result of `queryState` for a player who is logged in and may play. */
const CLEARED = 1;

const refuse = (message: string): ComplianceGateResult => ({ allowed: false, state: 'error', message });
const admit = (message = ''): ComplianceGateResult => ({
  allowed: true,
  state: 'authorized',
  message: message || '认证通过',
});

/**
 * The login gate of the Android application: it requires a real-name login and enforces the daily play-time limit.
 * Other platforms always pass.
 */
export class TapTapAntiAddictionService {
  private static initialized = false;
  private static authorized = false;
  /** Empty while no limit holds. */
  private static restrictionMessage = '';
  private static readonly restrictionChanged = new ListenerSet<string>('TapTapAntiAddictionService');
  private static readonly login = new NativeEventWait<ComplianceGateResult>(MAX_LOGIN_MS);

  static isRequired(): boolean {
    return NativeApplication.isAndroid;
  }

  static initialize(): void {
    if (this.initialized || !this.isRequired()) return;
    this.initialized = true;
    installNativeCallback('__taptapComplianceCallback', json => this.handleNativeCallback(json));
  }

  /** Reports the message of a play-time limit, or an empty text when the limit is lifted. */
  static onRestrictionChanged(listener: (message: string) => void): () => void {
    return this.restrictionChanged.add(listener);
  }

  /** Whether the player may play. Concurrent calls share one login. Never rejects. */
  static async ensureAuthorized(): Promise<ComplianceGateResult> {
    if (!this.isRequired()) return { allowed: true, state: 'skipped', message: '' };
    this.initialize();
    if (this.restrictionMessage) {
      return { allowed: false, state: 'restricted', message: this.restrictionMessage };
    }
    if (this.authorized) return admit();
    return this.login.promise ?? this.checkApplication() ?? this.beginLogin();
  }

  /** Receives the result of a login, or a play-time limit, which can arrive at any moment. */
  static handleNativeCallback(json: string): void {
    let event: Record<string, unknown>;
    try {
      event = parseNativeAnswer(json);
    } catch (error) {
      console.error('[TapTapAntiAddictionService] 无法解析原生回调。', error);
      this.failLogin('TapTap 认证结果解析失败。');
      return;
    }
    if (event.type === 'success') {
      this.authorized = true;
      this.restrictionMessage = '';
      this.restrictionChanged.notify('');
      this.login.finish(admit(readMessage(event)));
    } else if (event.type === 'limit') {
      this.restrict(readMessage(event) || '当前账号受到防沉迷限制，暂时无法继续游戏。');
    } else {
      this.authorized = false;
      this.failLogin(readMessage(event) || 'TapTap 登录或实名认证失败。');
    }
  }

  private static restrict(message: string): void {
    this.authorized = false;
    this.restrictionMessage = message;
    GameTimeService.pause();
    this.restrictionChanged.notify(message);
    this.login.finish({ allowed: false, state: 'restricted', message });
  }

  /**
   * A success or a limit applies to the account, whichever login reported it; a failure applies only to its own login.
   */
  private static failLogin(message: string): void {
    if (this.login.hasStarted) this.login.finish(refuse(message));
  }

  /** The immediate result when no login is needed or possible. */
  private static checkApplication(): ComplianceGateResult | null {
    if (!tapTapBridge.isAvailable) return refuse('TapTap Android 桥接不可用，请检查原生工程配置。');
    try {
      if (tapTapBridge.readNumber('queryState') === CLEARED) {
        this.authorized = true;
        return admit();
      }
      if (tapTapBridge.isTrue('isConfigured')) return null;
      const missing = tapTapBridge.readText('getConfigurationError');
      return refuse(missing || 'TapTap Client ID / Client Token 未配置。');
    } catch (error) {
      console.error('[TapTapAntiAddictionService] 检查原生配置失败。', error);
      return refuse('TapTap 原生配置检查失败。');
    }
  }

  private static beginLogin(): Promise<ComplianceGateResult> {
    const start = () => {
      try {
        tapTapBridge.call('startAuth');
      } catch (error) {
        console.error('[TapTapAntiAddictionService] 启动认证失败。', error);
        this.login.finish(refuse('无法启动 TapTap 登录与实名认证。'));
      }
    };
    const giveUp = () => {
      try {
        tapTapBridge.call('cancelAuth');
      } catch (error) {
        console.warn('[TapTapAntiAddictionService] 取消超时认证失败。', error);
      }
      this.login.finish(refuse('TapTap 登录或实名认证超时，请重试。'));
    };
    return this.login.begin(start, giveUp);
  }
}
