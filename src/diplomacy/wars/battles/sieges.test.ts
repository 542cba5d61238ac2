/*
 * Follows an attack on the sect's headquarters while a guard array stands, breaks or is missing.
 * `startSiege` prepares the sect and brings the army to the fighting stage; the tests then pass a
 * month to reach the battle, or play a few days to see what happens before it. The game is in
 * challenge mode, as relaxed mode protects the headquarters and has no sieges. Array state, war
 * log and save are shared, so they are read afresh after each step.
 */
import { expect, test } from 'vitest';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { MountainGuardArrayNexusRepository as Nexus } from '../../../production/guard_array/MountainGuardArrayNexusRepository';
import { GUARD_ARRAY_NEXUS_ID } from '../../../production/guard_array/MountainGuardArrayNexusSection';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { currentSave, passMonths, play, readToasts, reloadGame } from '../../../testing';
import { runGuardArray, SECT_PLATES } from '../../../testing/production/guardArray';
import { getHomeCellId } from '../../../testing/teams';
import { listSectIds, sendArmy, startWarGame } from '../../../testing/wars';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { WorldNpcWarfareService as Warfare } from '../../WorldNpcWarfareService';
import { WarWorld } from '../WarWorld';
import { defeatForce } from './captures';

const [ENEMY] = listSectIds(2);
const [CONQUEROR] = listSectIds(8);
const ENEMY_NAME = getForceDefinition(ENEMY)!.name;
/** Of the highest grade, which an army of the second level can't break in a month. */
const STRONG_PLATES = { defense: 'xianting_array_plate', attack: 'yehuo_array_plate' };

/** An army has come to the sect. It wins the battle a month from now, unless an array keeps it out. */
async function startSiege(plateId?: string, durability?: number) {
  const land = await startWarGame({ mode: 'challenge', lingShi: 10_000, sectLevel: 12 });
  BuildingRepository.setLevel(GUARD_ARRAY_NEXUS_ID, 6);
  // The array has to run before the army arrives, because the siege starts with the arrival.
  if (plateId) runGuardArray(plateId, durability);
  ForceDiplomacyService.declareWar(ENEMY);
  const war = sendArmy(ENEMY, land.cells.getCellById(getHomeCellId())!);
  // Fixes the arrival to the first month however far the enemy lives, so that the battle falls in
  // the second.
  war.arrivalAtMonth = 1;
  await passMonths(1);
  expect([war.status, isUnderAttack()]).toEqual(['fighting', true]);
  return war;
}

function isUnderAttack(): boolean {
  // A siege slows time to single days, and its end restores months. Checking this here covers both
  // changes wherever the state is read.
  expect(GameTimeService.timeUnit).toBe(Nexus.getState().underAttack ? 'day' : 'month');
  return Nexus.getState().underAttack;
}

const readWarLog = () => RecordRepository.list('major', 'force').map(({ text }) => text);

test('an array that stands keeps the army out, also after a reload', async () => {
  const { id } = await startSiege(STRONG_PLATES.defense);
  // Read before the reload, so that the wear of the whole month in between can be measured against
  // it.
  const { durability } = Nexus.getActiveEffect()!;
  await reloadGame();
  await passMonths(1);
  // The reload has replaced the war object, so it is fetched again by its id.
  const war = Warfare.getWarById(id)!;
  // An army held off by the array loses without meeting the defenders, whatever the roll, and
  // marches home.
  expect(war).toMatchObject({ status: 'returning', captured: false, winnerId: 'player' });
  expect([isUnderAttack(), currentSave().world.playerVassalage]).toEqual([false, undefined]);
  expect(Nexus.getActiveEffect()!.durability).toBeLessThan(durability);
  const end = `宗门防守战结束：${war.resultSummary}`;
  // The newest entry comes first, so the end of the siege stands before its beginning.
  expect(readWarLog().slice(0, 2)).toEqual([end, `${ENEMY_NAME}进攻本宗；仙庭玉阙阵盘进入迎战状态`]);
  // Finding a single match proves that the result isn't announced a second time by the war itself.
  expect(readToasts().filter(text => text.includes(war.resultSummary!))).toEqual([end]);
});

test.each([
  ['breaks', SECT_PLATES.defense, 500],
  ['was never raised', undefined, undefined],
])('the battle is fought when the array %s', async (_, plateId, durability) => {
  const war = await startSiege(plateId, durability);
  await passMonths(1);
  expect([war.captured, isUnderAttack(), Nexus.getActiveEffect()]).toEqual([true, false, null]);
  // Losing the headquarters doesn't end the sect: it keeps the place and becomes a vassal of the
  // victor.
  expect(currentSave().world.playerVassalage?.overlordForceId).toBe(ENEMY);
  expect(readWarLog().some(text => text.startsWith('山河镇宗阵盘被敌方攻破'))).toBe(plateId !== undefined);
});

test('an attack array can put the whole army out of action', async () => {
  const war = await startSiege(STRONG_PLATES.attack);
  // Cuts the army down to five in place, few enough for the array to fell them all before the
  // month is over. With no attackers left the battle is cancelled, not decided.
  war.attackerMemberIds.splice(5);
  await passMonths(1);
  expect(war.resultSummary).toBe('参战人员已无法继续作战，战争中止');
  expect(isUnderAttack()).toBe(false);
});

// Both causes end the war without a battle, so the siege has to notice by itself that its war is
// no longer being fought.
test.each([
  ['peace is made', () => Warfare.cancelPlayerWarsForPeace(ENEMY)],
  ['the enemy falls', () => defeatForce(WarWorld.find()!, CONQUEROR, ENEMY)],
])('the siege is lifted within a day when %s', async (cause, endWar) => {
  const war = await startSiege();
  endWar();
  GameTimeService.setSpeed(1);
  // Long enough for a day to pass but far from a month, so the daily check has to lift the siege.
  await play(1.1);
  expect(isUnderAttack()).toBe(false);
  // The siege holds on to its war record, so the reason can still be reported after the war has
  // left the active list.
  expect(readWarLog()).toContain(`宗门防守战结束：${war.resultSummary}`);
  // The fall of the enemy is logged because it was at war with the sect; that of a stranger would
  // only be a notice.
  expect(readWarLog().some(text => text.includes('覆灭'))).toBe(cause === 'the enemy falls');
});

test.each([
  ['a strong guard fells besiegers from behind an array', 'wanxian_array_plate', true],
  ['nobody is hurt before the battle without an array', undefined, false],
])('%s', async (_, plateId, fells) => {
  await startSiege(plateId);
  // Makes one disciple far stronger than the besiegers, so that the array is the only difference
  // between the two cases.
  DiscipleRepository.listLiving()[0].realm = 60;
  GameTimeService.setSpeed(3);
  await play(9);
  // The battle is still to come, so injuries found now stem from the siege days alone. Only the
  // enemy may have any.
  expect(isUnderAttack()).toBe(true);
  expect(Object.keys(currentSave().world.injuredForceMemberIdsByForce)).toEqual(fells ? [ENEMY] : []);
});
