/*
 * Shows the armies of wars between forces, and of invasions of the sect. A war that marches or
 * returns has one marker, the attacker's, moving along the leg that findLeg picks; a war in battle
 * has two, side by side at the target. Names, counts and power come from the war record, and
 * leaders from the warfare service. Taps look the war up again by id, since it may have ended
 * after the listing.
 */
import type { MapPoint } from '../../../base/MapPoint';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { getCurrentSave } from '../../../core/save/currentSave';
import type { NpcWarRecord } from '../../../diplomacy/NpcWarRecord';
import { WorldNpcWarfareService } from '../../../diplomacy/WorldNpcWarfareService';
import { getCellPoint } from '../../../world/cells/cellLookup';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { BATTLE_SHIFT } from '../markerStyle';
import { describePower } from '../markerTexts';
import { during, march } from '../motion';
import type { Traveller, TravellerSource } from '../Traveller';

type Side = 'attacker' | 'defender';

/** The key of a war's attacking army, which carries the route. */
export function getNpcWarRouteId(warId: string): string {
  return `npc-war-route:${warId}`;
}

function describeStatus({ status }: NpcWarRecord, prefix = ''): string {
  // The prefix changes the wording for a march: none gives 行军中, while 率军 gives 率军行进中. A battle
  // ignores the prefix, and any status besides marching and returning reads as a battle.
  if (status === 'marching') return prefix ? `${prefix}行进中` : '行军中';
  return status === 'returning' ? `${prefix}回宗中` : '战斗中';
}

function getDefenderName({ targetKind, defenderForceId, localControllerCellId = '' }: NpcWarRecord): string {
  // The sect itself comes first, then a defending force, then the local controller of a cell; each
  // lookup that finds no name ends in a general term.
  if (targetKind === 'player') return '本宗';
  if (defenderForceId) return getForceDefinition(defenderForceId)?.name ?? '守方势力';
  return getCurrentSave()?.world.localControllers[localControllerCellId]?.name ?? '当地势力';
}

function openNpcWarArmyLeader(map: WorldMapTilePreview, warId: string, side: Side): void {
  const war = WorldNpcWarfareService.listActiveWars().find(({ id }) => id === warId);
  const leader = war && WorldNpcWarfareService.getArmyLeader(war, side);
  if (!war || !leader) {
    ToastCenter.show('该军团已经结束行动', true);
    return;
  }
  const names = {
    attacker: getForceDefinition(war.attackerForceId)?.name ?? '进攻方',
    defender: getDefenderName(war),
  };
  const count = war[`${side}MemberIds`].length;
  const context = {
    title: `${names[side]}领军者`,
    subtitle: `${names.attacker} 对 ${names.defender}`,
    status: describeStatus(war, '率军'),
    summary:
      war.status === 'returning'
        ? `此人正率领 ${count} 人军团返回宗门。${war.resultSummary ?? ''}`
        : `此人正代表真实的 ${count} 人军团参与${war.targetCellName}之战。`,
  };
  // Both sides pass the attacker's key, because that is the marker with the route.
  map.panels.openWorldMember(leader, context, getNpcWarRouteId(warId));
}

function findLeg(war: NpcWarRecord, home: MapPoint, target: MapPoint) {
  if (war.status !== 'returning')
    return { from: home, to: target, start: war.startedAtMonth, end: war.arrivalAtMonth };
  // The return falls back step by step: to the war's start when no return start is stored, to the
  // target when there is no return origin, and to a length of one month when there is no end. A
  // return from month 40 without an end thus finishes at 41.
  const start = war.returnStartedAtMonth ?? war.startedAtMonth;
  const from = war.returnOrigin ? { x: war.returnOrigin[0], y: war.returnOrigin[1] } : target;
  return { from, to: home, start, end: war.returnAtMonth ?? start + 1 };
}

function listArmies(war: NpcWarRecord, map: WorldMapTilePreview): Traveller[] {
  // An army home, where one is stored, replaces the source cell, both as the end of the route and
  // in the fog check.
  const cellIds = [war.armyHomeCellId ?? war.sourceCellId, war.targetCellId];
  const [home, target] = cellIds.map(id => getCellPoint(id));
  if (!home || !target) return [];
  const isInvasion = war.targetKind === 'player';
  // Invasions are shown whatever the fog hides; for other wars one revealed end is enough.
  if (!isInvasion && !cellIds.some(id => map.fog.isCellRevealed(map.cells.getCellById(id)!))) return [];
  const isFighting = war.status === 'fighting';
  const toArmy = (side: Side) => {
    const person = WorldNpcWarfareService.getArmyLeader(war, side);
    return {
      camp: isInvasion && side === 'attacker' ? 'hostile_to_player' : 'third_party',
      describe: () => ({
        person,
        headline: `${war[`${side}MemberIds`].length}人 · ${describePower(war[`${side}Power`])}`,
        status: describeStatus(war),
      }),
      open: () => openNpcWarArmyLeader(map, war.id, side),
      isWithheld: !person,
      isFighting,
    } as const;
  };
  const { from, to, start, end } = findLeg(war, home, target);
  // The key stays the same in every status, so the attacker remains the same marker from march to
  // battle to return. In battle it stands still at the target.
  const attacker: Traveller = {
    ...toArmy('attacker'),
    key: getNpcWarRouteId(war.id),
    locate: isFighting ? () => target : march(from, to, during(start, end)),
    route: { points: [from, to], startedAtMonth: start, importance: 3 },
  };
  // Both armies share the target point in battle, so opposite shifts keep them apart. Only the
  // attacker's marker carries the battle effect, which gives one effect per battle.
  if (!isFighting) return [attacker];
  return [
    { ...attacker, shift: -BATTLE_SHIFT, hasBattleEffect: true },
    { ...toArmy('defender'), key: `npc-war-defender:${war.id}`, locate: () => target, shift: BATTLE_SHIFT },
  ];
}

/** The armies of the wars that the sect can see: all invasions, and those that start or end on explored land. */
export const npcArmies: TravellerSource = {
  name: 'NpcArmies',
  isAlwaysDetailed: true,
  watch: relist => [WorldNpcWarfareService.onChanged(relist)],
  list: map => WorldNpcWarfareService.listActiveWars().flatMap(war => listArmies(war, map)),
};
