/*
 * Plays the capture of force headquarters in a running game and checks the popup that asks what
 * becomes of the force. The tests seize a seat, let the game run until the popup shows, tap its
 * buttons by label, and then look at the settlement service, the clock, the toasts or the fog.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { refuse } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { centerOf, Input } from '../../engine';
import {
  currentSave,
  enterScene,
  enterWorld,
  findShown,
  play,
  readScreen,
  readToasts,
  tap,
} from '../../testing';
import { captureSeat } from '../../testing/tasks/conquests';
import { corner, getForceSeat, listSectIds, startWarGame } from '../../testing/wars';
import { ForceSettlementDecision } from '../conquest/ForceSettlementDecision';
import { ForceSettlementService } from '../conquest/ForceSettlementService';

const PANEL = 'WorldForceSettlementPanel';
const [FIRST, SECOND] = listSectIds(1, 12);

beforeEach(() => startWarGame());

it('asks about one captured force after the other, and holds the clock until both are settled', async () => {
  await enterScene();
  captureSeat(FIRST);
  captureSeat(SECOND);
  await play();
  expect(readScreen(PANEL)).toEqual(
    expect.arrayContaining(['每月固定上供 2,000,000 灵石。', '缴获 48,000,000 灵石。']),
  );
  await tap('选择附庸');
  await play();
  // The first force is settled by now and the popup for the second is up. The pause is held
  // exactly once, so none is left over from the first popup.
  expect(GameTimeService.listPauseOwners()).toEqual([PANEL]);
  await tap('选择覆灭');
  expect([ForceSettlementService.isVassal(FIRST), ForceSettlementService.isDefeated(SECOND)]).toEqual([
    true,
    true,
  ]);
  expect([findShown(PANEL), GameTimeService.isPauseRequested()]).toEqual([null, false]);
});

it('stays open when the settlement fails', async () => {
  captureSeat(FIRST);
  await enterScene();
  await play();
  // Only the first call is refused. The second tap reaches the real settlement, which shows that
  // the popup can still be used after a failure.
  vi.spyOn(ForceSettlementDecision, 'resolvePending').mockReturnValueOnce(refuse('失败'));
  expect(await tap('选择附庸')).toContain('结算未完成，请重新选择');
  await tap('选择附庸');
  expect(readToasts().join()).toContain('已成为本宗附庸，每月上供 2,000,000 灵石；新增领地每月获得：');
});

it('ignores a finger that was down before it opened', async () => {
  await enterScene();
  captureSeat(FIRST);
  await play();
  // The button's place is taken from the first popup, because the finger has to go down there
  // while no popup is open. The release then falls on the second popup's button, and the force
  // must still be pending.
  const { x, y } = centerOf(findShown('DefeatButton')!);
  await tap('选择附庸');
  Input.press(x, y);
  captureSeat(SECOND);
  await play();
  Input.release(x, y);
  expect(ForceSettlementService.isPending(SECOND)).toBe(true);
});

it('lifts the fog of the open map even when no cell changes hands', async () => {
  const { fog } = await enterWorld();
  corner(FIRST, SECOND);
  captureSeat(FIRST);
  await play();
  const [{ world }, seat] = [currentSave(), getForceSeat(FIRST)];
  // Hides the seat again and makes the open map read that, so that only the settlement can account
  // for the cell being revealed at the end.
  world.revealedCellIds = world.revealedCellIds.filter(id => id !== seat.id);
  fog.readAgain();
  await tap('选择覆灭');
  expect(fog.isCellRevealed(seat)).toBe(true);
});
