/*
 * Proves that the monkey catches faults, by planting one per test behind a button on the overlay
 * and expecting exactly that fault back. A plant runs only when a gesture hits the button, so the
 * button's caption must turn up in the recorded gestures. The last test runs the command line tool
 * twice with one seed and compares the output.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { describe, expect, it } from 'vitest';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { BlockInput, GameNode, SceneDirector, View } from '../../src/engine';
import { currentSave, play, startGame } from '../../src/testing';
import { button, Popup, text } from '../../src/ui';
import { type Fault, runMonkey } from './Monkey';

function openPopupWithoutExit(): void {
  // The changing number makes Escape count as answered, so what remains to report is a window that
  // no tap closes. The label is declared further down, which works because this runs only on a
  // press.
  const countUp = () => Object.assign(label, { text: String(Number(label.text) + 1) });
  const popup = new Popup({ width: 600, height: 600, closesOutside: false, escape: countUp }).open();
  const label = text(popup.body, '0', { y: 150 });
  button(popup.body, '再来', countUp, { height: 100 });
}

function openPopupDeafToEscape(): void {
  const popup = new Popup({ width: 600, height: 600, closesOutside: false }).open();
  text(popup.body, '无路可退');
}

function leaveBlockerBehind(): void {
  const blocker = SceneDirector.overlay.addChild(new GameNode('Forgotten'));
  // Covering the whole view makes the node count as an open window, though it has nothing to tap
  // that would remove it.
  blocker.setSize(View.visibleWidth, View.visibleHeight).addComponent(BlockInput);
}

const PLANTED: [name: string, kind: Fault['kind'], message: RegExp, plant: () => unknown][] = [
  ['an exception', 'error', /SyntaxError/, () => JSON.parse('{')],
  ['a logged error', 'error', /planted/, () => SceneDirector.load('planted')],
  ['negative spirit stones', 'invariant', /-5/, () => Object.assign(currentSave().economy, { lingShi: -5 })],
  ['a broken text', 'look-over', /NaN/, () => text(SceneDirector.overlay, 'NaN', { y: 500 })],
  ['a leaked pause', 'pause', /planted/, () => GameTimeService.acquirePause('planted')],
  ['a popup without an exit', 'stuck', /Popup/, openPopupWithoutExit],
  ['a popup that ignores Escape', 'escape', /Popup/, openPopupDeafToEscape],
  ['a forgotten blocker', 'stuck', /Forgotten/, leaveBlockerBehind],
];

/** Those that only many gestures show. */
const SLOW_FAULTS: readonly Fault['kind'][] = ['escape', 'stuck'];

async function runCommand(...options: string[]): Promise<string> {
  const command = ['--no-warnings', '--import', 'tsx', 'tools/monkey.ts', '--verbose', ...options];
  const { stdout } = await promisify(execFile)(process.execPath, command).catch(error => {
    throw new Error(`${error.stderr}${error.stdout}`);
  });
  // The run time differs between equal runs, so it has to go before the outputs are compared.
  return stdout.replace(/ in [\d.]+ s/, '');
}

describe('the monkey', () => {
  it.each(PLANTED)('catches %s and names the tap that caused it', async (_name, kind, message, plant) => {
    await startGame({ forceRosters: true });
    let isPlanted = false;
    button(
      SceneDirector.overlay,
      '机关',
      () => {
        if (!isPlanted) plant();
        // Set after planting, so a plant that throws stays armed; the others run once and don't
        // pile up popups.
        isPlanted = true;
      },
      { height: 100 },
    );

    // A window counts as stuck at the 281st gesture with it open (80 + 200 + 1), and Escape
    // presses aren't counted, so 400 leaves room.
    const { faults, log } = await runMonkey({ taps: SLOW_FAULTS.includes(kind) ? 400 : 20, seed: 1, play });

    expect(faults).toMatchObject([{ kind, message: expect.stringMatching(message) }]);
    // The trail keeps 20 gestures, too few to reach back to the button after a slow fault.
    expect((SLOW_FAULTS.includes(kind) ? log : faults[0]!.trail).join()).toContain('机关');
  });

  it('finds no fault in the real game, and repeats a run from its seed', async () => {
    const options = ['--taps', '200', '--seed', '7', '--panel', 'jilu'];
    const [first, second] = await Promise.all([runCommand(...options), runCommand(...options)]);

    expect(first).toMatch(/Reached \d+ panels: .*jilu/);
    expect(second).toBe(first);
  });
});
