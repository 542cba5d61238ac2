import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { describe, expect, it, vi } from 'vitest';
import { ListenerSet } from '../base/ListenerSet';
import { GameTimeService } from '../core/time/GameTimeService';
import { type GameNode, Input, SceneDirector, Time, View } from '../engine';
import { nextTurn } from '../engine/Time';
import { enterScene, enterWorld, openPanel, play, startGame } from '../testing';
import { PEAK_ENTRIES } from './PeakTable';
import { PANEL_ROWS } from './panels/PanelTable';

type Subscribe = (...values: never[]) => () => void;

/** From now on, records where each listener was added that hasn't been removed again. */
function watchListeners(): () => string[] {
  const open = new Map<unknown, string>();
  const watch = <Name extends string>(owner: Record<Name, Subscribe>, name: Name) => {
    const subscribe = owner[name];
    vi.spyOn(owner as Record<string, Subscribe>, name as string).mockImplementation(function (
      this: unknown,
      ...values
    ) {
      // A month listener that is added twice is kept once.
      const key = name === 'onMonthPassed' ? values[0] : Symbol();
      const unsubscribe = subscribe.apply(this, values);
      if (!open.has(key)) open.set(key, new Error().stack!.split('\n').slice(3, 5).join());
      return () => {
        open.delete(key);
        unsubscribe();
      };
    });
  };
  watch(ListenerSet.prototype, 'add');
  watch(GameTimeService, 'onMonthPassed');
  watch(SceneDirector, 'onLaunched');
  watch(View, 'onResized');
  watch(Input, 'on');
  watch(Time, 'on');
  return () => [...open.values()].sort();
}

/** Ends in an empty scene, and returns what was shown on the way. */
async function visitEverything(): Promise<WeakRef<GameNode>[]> {
  const shown = [new WeakRef((await enterWorld()).node)];
  for (const { scene } of PEAK_ENTRIES) {
    const { node, panels } = await enterScene(scene);
    shown.push(new WeakRef(node));
    // Its fade is stopped before its first frame.
    panels.toggle('jilu');
    panels.toggle('jilu');
  }
  for (const { id } of PANEL_ROWS) {
    const frame = await openPanel(id);
    shown.push(new WeakRef(frame.children.find(({ name, active }) => active && name.endsWith('PanelView'))!));
  }
  SceneDirector.register('Bare', () => {});
  await SceneDirector.load('Bare');
  await play();
  return shown;
}

async function collectGarbage(): Promise<void> {
  // Spies remember their arguments.
  vi.clearAllMocks();
  await new Promise<void>(nextTurn);
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
}

describe('scenes and panels', () => {
  it('leave no listener, pause or node behind', async () => {
    await startGame();
    const listOpen = watchListeners();
    // The first visit starts services, which listen for good.
    const shownFirst = await visitEverything();
    const lasting = listOpen();
    await visitEverything();
    expect(listOpen()).toEqual(lasting);
    expect(GameTimeService.listPauseOwners()).toEqual([]);
    await collectGarbage();
    expect(shownFirst.flatMap(node => node.deref()?.name ?? [])).toEqual([]);
  });
});
