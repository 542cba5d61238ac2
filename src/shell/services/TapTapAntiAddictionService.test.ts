/*
 * Plays native login events into the login gate and checks its answers, the game speed and the
 * limit overlay. The gate keeps its state in static fields, so the setup brings it back to logged
 * out and unrestricted through events instead of building a new one. Fake timers drive the start
 * of a login and its timeout.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Label, SceneDirector } from '../../engine';
import { FakeNativeApplication } from '../../testing/fakes/FakeNativeApplication';
import { PlayLimitOverlay } from '../menu/PlayLimitOverlay';
import { NativeApplication } from './native/NativeBridge';
import { TapTapAntiAddictionService as Gate } from './TapTapAntiAddictionService';

let application: FakeNativeApplication;

const send = (event: unknown) => application.send('__taptapComplianceCallback', event);
const findOverlay = () => SceneDirector.overlay.getChild('TapTapAntiAddictionLimitMask');
/**
 * Undefined when no overlay is up.
 */
const overlayText = () => findOverlay()?.find('Panel/Message')?.getComponent(Label)?.text;

beforeEach(() => {
  vi.useFakeTimers();
  for (const method of ['error', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  application = new FakeNativeApplication();
  // The number 1 is accepted as a yes here, just like `true`.
  application.answers.isConfigured = () => 1;
  PlayLimitOverlay.watchLimit();
  Gate.initialize();
  // The order matters. Only a success clears a limit left by an earlier test, but it also marks
  // the player as authorized; the unknown type after it takes the failure branch and removes that
  // mark. The other way round, tests would begin logged in.
  send({ type: 'success' });
  send({ type: 'signed out' });
});

afterEach(() => {
  application.leave();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('login gate', () => {
  it('stands open where there is no Android application', async () => {
    application.leave();
    expect(await Gate.ensureAuthorized()).toEqual({ allowed: true, state: 'skipped', message: '' });
    // Android without its bridge must refuse: only the absence of Android opens the gate.
    NativeApplication.isAndroid = true;
    expect(await Gate.ensureAuthorized()).toMatchObject({
      allowed: false,
      message: 'TapTap Android 桥接不可用，请检查原生工程配置。',
    });
  });

  it('gives everybody who asks during a login the same answer', async () => {
    const waiting = [Gate.ensureAuthorized(), Gate.ensureAuthorized()];
    await vi.advanceTimersByTimeAsync(1);
    expect(application.countCalls('startAuth')).toBe(1);
    send({ type: 'success', message: '欢迎' });
    const [first, second] = await Promise.all(waiting);
    expect(first).toEqual({ allowed: true, state: 'authorized', message: '欢迎' });
    // The second call found the pending promise of the first, so both hold the very same object.
    // The later call finds the player authorized and gets the default message without another
    // login.
    expect(second).toBe(first);
    expect(await Gate.ensureAuthorized()).toMatchObject({ allowed: true, message: '认证通过' });
    expect(application.countCalls('startAuth')).toBe(1);
  });

  it('needs no login from somebody who is cleared, and none where keys are missing', async () => {
    application.answers.isConfigured = () => false;
    application.answers.getConfigurationError = () => '缺少 Client ID';
    expect(await Gate.ensureAuthorized()).toMatchObject({ state: 'error', message: '缺少 Client ID' });
    application.answers.queryState = () => {
      throw new Error('no such method');
    };
    expect(await Gate.ensureAuthorized()).toMatchObject({ message: 'TapTap 原生配置检查失败。' });
    // `isConfigured` is still false, yet the player passes, because `queryState` is asked first
    // and a cleared player needs no configuration.
    application.answers.queryState = () => 1;
    expect(await Gate.ensureAuthorized()).toMatchObject({ allowed: true, state: 'authorized' });
    expect(application.countCalls('startAuth')).toBe(0);
  });

  it('ends a login that never answers, and keeps its late failure from the next one', async () => {
    const first = Gate.ensureAuthorized();
    await vi.advanceTimersByTimeAsync(120_000);
    expect(await first).toMatchObject({ allowed: false, message: 'TapTap 登录或实名认证超时，请重试。' });
    expect(application.countCalls('cancelAuth')).toBe(1);

    const second = Gate.ensureAuthorized();
    await vi.advanceTimersByTimeAsync(10);
    // The second login is pending but has not started, as the unchanged `startAuth` count shows,
    // so this failure is dropped. Otherwise `second` would resolve with this message instead of
    // the parse error sent later.
    send({ type: 'cancelled', message: '已取消' });
    expect(application.countCalls('startAuth')).toBe(1);
    await vi.advanceTimersByTimeAsync(1000);
    expect(application.countCalls('startAuth')).toBe(2);
    send('{broken');
    expect(await second).toMatchObject({ state: 'error', message: 'TapTap 认证结果解析失败。' });
  });

  it('stops play at a limit until a success lifts it', async () => {
    GameTimeService.setSpeed(2);
    send({ type: 'limit', message: '今日时长已用完' });
    expect(GameTimeService.speed).toBe(0);
    expect(overlayText()).toBe('今日时长已用完');
    SceneDirector.register('Elsewhere', () => {});
    await SceneDirector.load('Elsewhere');
    // A repeated limit without a message falls back to the default text. The single child shows
    // that it does not stack a second overlay, even after a scene change.
    send({ type: 'limit' });
    expect(overlayText()).toBe('当前账号受到防沉迷限制，暂时无法继续游戏。');
    expect(SceneDirector.overlay.children).toHaveLength(1);
    expect(await Gate.ensureAuthorized()).toMatchObject({ allowed: false, state: 'restricted' });
    send({ type: 'success' });
    expect(findOverlay()).toBeNull();
    expect(await Gate.ensureAuthorized()).toMatchObject({ allowed: true });
    // The success that lifted the limit also authorized the player, so no login was started.
    expect(application.countCalls('startAuth')).toBe(0);
  });
});
