/*
 * Checks that windows holding a choice guard it against Escape. Each row of `WINDOWS` gives a
 * window's node name, the taps that open it and one choice to make there; a single test body runs
 * for every row.
 */
import { expect, it } from 'vitest';
import { Input } from '../../engine';
import { listCells, showCell } from '../../shell/debug/visitCell';
import {
  addCultivator,
  enterWorld,
  findShown,
  openPanel,
  play,
  startGame,
  tap,
  typeInto,
} from '../../testing';

async function tapAll(...targets: string[]): Promise<void> {
  // One after another, because a later target may appear only through the tap before it.
  for (const target of targets) await tap(target, 0.5);
}

/** The way into each window, and then the choice that it holds. */
const WINDOWS: [window: string, enter: () => unknown, choose: () => unknown][] = [
  [
    'WorldConquestDispatchPanel',
    async () => {
      const map = await enterWorld();
      showCell(map, listCells(map, 'border')[0]);
      await play(0.5);
      await tapAll('征 服');
    },
    () => tapAll('全选可用'),
  ],
  [
    'RenameMemberPopup',
    async () => {
      await openPanel('chengyuan');
      await tapAll('MemberName');
    },
    () => typeInto('NameInput', '东方不二'),
  ],
  [
    'MemberFilterPanel',
    async () => {
      await openPanel('chengyuan');
      await tapAll('MemberFilterButton');
    },
    () => tapAll('从低到高'),
  ],
  [
    'PresetEditor',
    async () => {
      await openPanel('dianjiangPlatform');
      await tapAll('管 理 编 队');
    },
    () => typeInto('NameInput', '先锋'),
  ],
  [
    'TrainingMemberPickerPage',
    async () => {
      await openPanel('trainingGround');
      await tapAll('ArrangeMembers');
    },
    () => tapAll('沈无尘'),
  ],
];

// `enter` runs twice in the same game, so a row's steps must also work after its window has been
// closed once.
it.each(WINDOWS)(
  '%s closes at once until something is chosen, and then asks',
  async (name, enter, choose) => {
    await startGame({ pictures: false });
    addCultivator();
    await enter();
    expect(findShown(name)).not.toBeNull();
    // Nothing is chosen yet, so this one key press must close the window without a question.
    Input.keyDown('Escape');
    await play(0.5);
    expect(findShown(name)).toBeNull();

    await enter();
    await choose();
    Input.keyDown('Escape');
    // Staying must leave the window open. The second Escape then has to ask again, and only '离 开'
    // closes it.
    await tapAll('继续选择');
    expect(findShown(name)).not.toBeNull();
    Input.keyDown('Escape');
    await tapAll('离 开');
    expect(findShown(name)).toBeNull();
  },
);
