/*
 * Drives the rewarded-video adapter through a fake Android application, with the native events
 * sent by hand. A test calls `show`, lets fake time pass where a start or a timeout needs it,
 * sends events and checks the one outcome that the promise yields. The application and the adapter
 * are built anew before each test, so no pending video carries over to the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeNativeApplication } from '../../testing/fakes/FakeNativeApplication';
import { TapAdnRewardedAdAdapter } from './TapAdnRewardedAdAdapter';

let application: FakeNativeApplication;
let adapter: TapAdnRewardedAdAdapter;

const send = (event: unknown) => application.send('__tapAdnRewardedCallback', event);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  application = new FakeNativeApplication();
  // The adapter asks both questions before it begins a video, so both must be true here; a test
  // that wants a refusal overrides one of them.
  application.answers.hasRewardedSpaceId = () => true;
  application.answers.isConfigured = () => true;
  adapter = new TapAdnRewardedAdAdapter();
});

afterEach(() => {
  application.leave();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('reports how a video ended', async () => {
  for (const [event, outcome] of [
    [{ type: 'completed' }, 'completed'],
    [{ type: 'cancelled' }, 'cancelled'],
    [{ type: 'error', message: '没有可用的广告' }, 'failed'],
    ['not json', 'failed'],
  ] as const) {
    const shown = adapter.show('farmland_plot');
    // Gives the video time to start. An event sent before the start is dropped, and the promise
    // would then end only by the timeout.
    await vi.advanceTimersByTimeAsync(1000);
    send(event);
    expect(await shown).toBe(outcome);
  }
  expect(console.warn).toHaveBeenCalledWith('[TapAdnRewardedAdAdapter] 没有可用的广告');
  expect(application.calls.at(-1)).toEqual(['showRewardedVideoAd', 'farmland_plot']);
});

it('shows nothing where it could earn nothing', async () => {
  application.answers.isConfigured = () => false;
  expect(await adapter.show('member_revive')).toBe('failed');
  application.answers.hasRewardedSpaceId = () => {
    throw new Error('gone');
  };
  expect(await adapter.show('member_revive')).toBe('failed');
  application.leave();
  expect(await adapter.show('member_revive')).toBe('failed');
  // The three refusals came from a false answer, a throwing question and a missing Android
  // application; none of them got as far as the native call.
  expect(application.countCalls('showRewardedVideoAd')).toBe(0);
});

it('refuses a second video while one runs', async () => {
  const shown = adapter.show('member_revive');
  expect(await adapter.show('member_revive')).toBe('failed');
  send({ type: 'completed' });
  expect(await shown).toBe('completed');
});

// The first `completed` arrives before the second video has started and is dropped. After the
// start, `cancelled` settles the promise, so the `completed` behind it changes nothing.
it('never earns a reward by the late or repeated event of an earlier video', async () => {
  const silent = adapter.show('member_revive');
  await vi.advanceTimersByTimeAsync(120_000);
  expect(await silent).toBe('failed');
  expect(application.countCalls('cancelRewardedVideoAd')).toBe(1);

  const next = adapter.show('member_revive');
  send({ type: 'completed' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(application.countCalls('showRewardedVideoAd')).toBe(2);
  send({ type: 'cancelled' });
  send({ type: 'completed' });
  expect(await next).toBe('cancelled');
});
