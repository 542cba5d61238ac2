/*
 * Plays whole scene changes and blocking work through `TransitionManager` with fake time, and
 * checks what is shown, whether input gets through and how the game clock is left. Each case
 * starts in `Old`, whose field counts the taps that reach it. The other scenes give different
 * endings: `New` signals that it is ready, `Silent` does not, and `Broken` throws. A change needs
 * time to pass, so a case starts it, moves time on with `play` and awaits the result afterwards.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, Input, SceneDirector } from '../../engine';
import { findShown, play, readScreen, startEngine } from '../../testing';
import { GameResourcePreloader } from './GameResourcePreloader';
import { TransitionManager } from './TransitionManager';

/** Long enough for the clouds to close and open again. */
const TRANSITION_SECONDS = 4;

const isShown = (name: string) => findShown(name) !== null;

let tapped = 0;

beforeEach(async () => {
  startEngine({ pictures: false, fakeTimers: true });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(GameResourcePreloader, 'preloadForScene').mockResolvedValue();
  tapped = 0;
  SceneDirector.register('Old', scene => {
    const field = scene.addChild(new GameNode('Field')).setSize(400, 400);
    field.on('pressEnd', () => tapped++);
  });
  // Signals readiness while the scene is being built, so that a change to `New` does not have to
  // sit out the wait for it.
  SceneDirector.register('New', () => TransitionManager.notifySceneReady('New'));
  SceneDirector.register('Silent', () => {});
  SceneDirector.register('Broken', () => {
    throw new Error('no such mountain');
  });
  await SceneDirector.load('Old');
});

describe('a change of scene', () => {
  it('shows the loading progress, the first time only', async () => {
    let finish = () => {};
    vi.mocked(GameResourcePreloader.preloadForScene).mockImplementation(async (_scene, onProgress) => {
      onProgress!(0.5, '加载公共界面');
      await new Promise<void>(resolve => (finish = resolve));
    });
    const first = TransitionManager.closeThenLoadScene('New');
    // Closing takes 0.72 s, so after 1.5 s the clouds are shut and the change is waiting for the
    // preloader.
    await play(1.5);
    expect(isShown('TransitionLoadingPanel')).toBe(true);
    // The preloader reported 0.5; the label reads 41% because the manager maps that fraction
    // before showing it.
    expect(readScreen()).toContain('加载公共界面 41%');
    finish();
    await play(TRANSITION_SECONDS);
    await first;
    const second = TransitionManager.closeThenLoadScene('Old');
    await play(1.5);
    expect(isShown('TransitionLoadingPanel')).toBe(false);
    finish();
    // Longer than usual, because `Old` sends no ready signal and the three-second wait has to
    // pass.
    await play(6);
    await second;
  });

  it('happens under closed clouds, with the clock paused', async () => {
    GameTimeService.setSpeed(2);
    const change = TransitionManager.closeThenLoadScene('New');
    await play(0.5);
    // After 0.5 s the clouds are still closing, so the scene has not changed yet, but input and
    // clock are already held.
    expect(SceneDirector.sceneName).toBe('Old');
    expect([TransitionManager.isActive(), GameTimeService.isPauseRequested()]).toEqual([true, true]);
    Input.press(0, 0);
    Input.release(0, 0);
    expect(tapped).toBe(0);
    await play(TRANSITION_SECONDS);
    expect(await change).toBe(true);
    expect(SceneDirector.sceneName).toBe('New');
    expect([TransitionManager.isActive(), GameTimeService.isPauseRequested()]).toEqual([false, false]);
    // The speed of 2 set at the start is not brought back: the clock stands at 0 after the change.
    expect(GameTimeService.speed).toBe(0);
  });

  it('is refused during another one, during blocking work and to the same scene', async () => {
    GameTimeService.setSpeed(1);
    // A refusal resolves to `false` without any time being played; it does not reject.
    expect(await TransitionManager.closeThenLoadScene('Old')).toBe(false);
    const end = TransitionManager.beginBlockingWork('推演');
    expect(await TransitionManager.closeThenLoadScene('New')).toBe(false);
    end();
    // Blocking work, unlike a change of scene, leaves the chosen speed as it was.
    expect(GameTimeService.speed).toBe(1);

    const change = TransitionManager.closeThenLoadScene('New');
    expect(await TransitionManager.closeThenLoadScene('Silent')).toBe(false);
    await play(TRANSITION_SECONDS);
    expect(await change).toBe(true);
  });

  it('that fails leaves the old scene usable and rejects', async () => {
    // The expectation is attached before time is played; otherwise the rejection would arrive with
    // nothing there to handle it.
    const change = expect(TransitionManager.closeThenLoadScene('Broken')).rejects.toThrow(
      '场景加载失败: Broken',
    );
    await play(TRANSITION_SECONDS);
    await change;
    expect(SceneDirector.sceneName).toBe('Old');
    expect([TransitionManager.isActive(), GameTimeService.isPauseRequested()]).toEqual([false, false]);
    expect(Input.tap(SceneDirector.scene!.getChild('Field')!)).toBe(true);
    expect(tapped).toBe(1);
  });

  it('is abandoned after its timeout, and works the next time although the first scene finishes late', async () => {
    const finish: (() => void)[] = [];
    // Each load of `Slow` adds its own resolver: index 0 belongs to the abandoned load, index 1 to
    // the second one.
    SceneDirector.register('Slow', () => new Promise<void>(resolve => void finish.push(resolve)));
    const first = expect(TransitionManager.closeThenLoadScene('Slow')).rejects.toThrow('场景加载超时: Slow');
    await play(14);
    await first;
    const second = TransitionManager.closeThenLoadScene('Slow');
    await play(2);
    finish[0]!();
    await play(1);
    // The late end of the first load must not be taken for the end of the second, which is still
    // pending.
    expect(SceneDirector.sceneName).toBe('Old');
    finish[1]!();
    await play(6);
    expect([await second, SceneDirector.sceneName]).toEqual([true, 'Slow']);
  });

  it('waits three seconds for a scene that never signals ready, and ignores signals of other scenes', async () => {
    const change = TransitionManager.closeThenLoadScene('Silent');
    await play(1.5);
    expect(SceneDirector.sceneName).toBe('Silent');
    // If this signal were accepted, the wait would end without a warning and the last expectation
    // would fail.
    TransitionManager.notifySceneReady('Old');
    await play(2);
    const timeoutWarning = expect.stringContaining('等待新场景就绪超时');
    // At 3.5 s the wait is still running: it cannot start before the clouds have closed at 0.72 s,
    // so it ends no earlier than 3.72 s.
    expect(console.warn).not.toHaveBeenCalledWith(timeoutWarning);
    await play(TRANSITION_SECONDS);
    expect(await change).toBe(true);
    expect(console.warn).toHaveBeenCalledWith(timeoutWarning);
  });
});

describe('blocking work', () => {
  it('shows what was begun or changed last, until the last one ends', () => {
    const first = TransitionManager.beginBlockingWork('推演名次');
    const second = TransitionManager.beginBlockingWork('整理名册');
    // The older request comes to the front because it was updated last; 0 seconds sets the bar
    // without a tween.
    first.update('第 3 场', '共 9 场', 0.3, 0);
    expect(readScreen()).toEqual(expect.arrayContaining(['推演名次', '第 3 场', '共 9 场']));
    first();
    // The repeated call must not end the other request.
    first();
    expect(readScreen()).toEqual(expect.arrayContaining(['整理名册', '正在准备', '请稍候']));
    expect(isShown('BlockingWork')).toBe(true);
    Input.press(0, 0);
    Input.release(0, 0);
    expect(tapped).toBe(0);
    second();
    second.update('太迟');
    expect([isShown('BlockingWork'), TransitionManager.isActive()]).toEqual([false, false]);
    expect(Input.tap(SceneDirector.scene!.getChild('Field')!)).toBe(true);
  });

  it('has a bar only while its progress is known', () => {
    const work = TransitionManager.beginBlockingWork('推演');
    const card = SceneDirector.overlay.find('TransitionManagerRoot/BlockingWork/BlockingCard')!;
    const bar = () => card.getChild('LoadingBar')!.active;
    expect(bar()).toBe(false);
    work.update('一半', '', 0.5);
    expect(bar()).toBe(true);
    // Infinity counts as unknown progress, just like leaving the argument out.
    work.update('不知还要多久', '', Number.POSITIVE_INFINITY);
    expect(bar()).toBe(false);
    work();
  });

  it('stays in front of what is opened meanwhile', async () => {
    const work = TransitionManager.beginBlockingWork('推演');
    SceneDirector.overlay.addChild(new GameNode('Notice'));
    // The notice was added last and so lies in front at first; a moment later the manager's root
    // has to be the last child again.
    await play(0.1);
    expect(SceneDirector.overlay.children.at(-1)!.name).toBe('TransitionManagerRoot');
    work();
  });

  it('cancels a press that began before it', () => {
    Input.press(0, 0);
    // Opening the card cancels the press, so the release that follows does not count as a tap on
    // the field.
    const end = TransitionManager.beginBlockingWork('推演');
    Input.release(0, 0);
    end();
    expect(tapped).toBe(0);
  });
});
