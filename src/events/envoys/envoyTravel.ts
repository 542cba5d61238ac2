import { compareIds } from '../../base/collation';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { getHeadquartersPoint } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { isLivingMember } from '../../world/rosters/ForceRosterMember';
import {
  getWorldTeamTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTravelMonths,
} from '../../world/terrain/WorldTravelRules';
import { type DiplomaticExpedition, diplomaticAffairSection } from '../trade/DiplomaticAffairSection';

/** What envoys and caravans have in common when they set out. */
type Departure = Omit<DiplomaticExpedition, 'id' | 'purpose'>;

/** Whether the force may send envoys and have its requests accepted. */
export function isForceAvailable(forceId: string): boolean {
  const state = ForceDiplomacyService.getDiplomacy(forceId);
  return !ForceSettlementService.getRuntimeState(forceId) && (state === 'none' || state === 'trade');
}

export function hasTradeRelationship(forceId: string): boolean {
  return ForceSettlementService.getRuntimeState(forceId)
    ? ForceSettlementService.isVassal(forceId)
    : ForceDiplomacyService.getDiplomacy(forceId) === 'trade';
}

/** The force's living member who is best at external affairs. */
export function pickEnvoy(forceId: string): DiscipleRecord | null {
  const [best] = ForceKnowledgeService.getForceMembers(forceId)
    .filter(isLivingMember)
    .map(({ disciple }) => ({ disciple, skill: getEffectiveDiscipleSkill(disciple, 'waiwu') }))
    .sort(
      (a, b) =>
        b.skill - a.skill || b.disciple.realm - a.disciple.realm || compareIds(a.disciple.id, b.disciple.id),
    );
  return best?.disciple ?? null;
}

/** Between the two headquarters. Null until the land is loaded and both have their places. */
export function getForceDistance(forceId: string): number | null {
  const cells = WorldMapCellData.shared;
  const sect = getHeadquartersPoint();
  const home = ForceTerritoryService.getForceHeadquartersLocation(forceId);
  return cells && sect && home ? resolveWorldTerrainAdjustedDistance(cells, home, sect) : null;
}

/** How long the force's envoy needs to reach the sect. */
export function getForceTravelMonths(forceId: string, envoy = pickEnvoy(forceId)): number | null {
  const distance = envoy && getForceDistance(forceId);
  return envoy && distance !== null
    ? resolveWorldTravelMonths(distance, getWorldTeamTravelSpeed([envoy]))
    : null;
}

/** The trip that the force's envoy would begin now; null when nobody can set out. */
export function planDeparture(forceId: string): Departure | null {
  const envoy = pickEnvoy(forceId);
  const months = getForceTravelMonths(forceId, envoy);
  const sect = getHeadquartersPoint();
  if (!envoy || months === null || !sect) return null;
  return {
    forceId,
    memberIds: [envoy.id],
    envoyName: envoy.name,
    status: 'travelling',
    startedAtMonth: GameTimeService.totalMonths,
    arrivalAtMonth: GameTimeService.totalMonths + months,
    playerHeadquartersMapX: sect.x,
    playerHeadquartersMapY: sect.y,
  };
}

/** The next serial of the section in base 36, for the id of a request, an expedition or an agreement. */
export function takeSerial(): string {
  return (diplomaticAffairSection.state.sequence++).toString(36);
}

/** The way home takes as long as the way out. Does nothing for an expedition that has already turned. */
export function startReturn(expedition: DiplomaticExpedition): void {
  if (expedition.status === 'returning' || expedition.status === 'returned') return;
  const now = GameTimeService.totalMonths;
  expedition.status = 'returning';
  expedition.returnStartedAtMonth = now;
  expedition.returnArrivalAtMonth = now + Math.max(1, expedition.arrivalAtMonth - expedition.startedAtMonth);
}
