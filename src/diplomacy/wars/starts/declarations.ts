import { getCurrentSave, perSave } from '../../../core/save/currentSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { PLAYER_OWNER } from '../../../world/cells/WorldCell';
import { getForceDefinition, listForces } from '../../../world/forces/ForceCatalog';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { ForceRelationService } from '../../ForceRelationService';
import type { ForceRelationChange } from '../../relations/favorRecords';
import { canNpcAttackParty, getDeclarationChance, unitRoll } from '../WarRules';
import { publishPlayerThreat } from '../warNotices';

const HOSTILE_FAVOR = -21;
const CHALLENGE_DECLARATION_FAVOR = -30;

/** In challenge mode, the forces whose declaration waits for border contact or for the end of a truce. */
const getPending = perSave(() => ({ forceIds: new Set<string>(), isSeeded: false }));

const isChallenge = () => getCurrentSave()?.setup?.mode === 'challenge';

const hatesPlayer = (forceId: string) =>
  ForceRelationService.getPlayerFavor(forceId) <= CHALLENGE_DECLARATION_FAVOR;

function hasPlayerBorderContact(forceId: string): boolean {
  return (
    ForceRelationService.isNearbyCacheReady() &&
    ForceRelationService.getForcePlayerBorderDistance(forceId) === 1
  );
}

/** The force is hostile and has neither a war with the sect nor a tie to it. */
export function isInclinedToDeclareWar(forceId: string): boolean {
  return (
    ForceDiplomacyService.getDiplomacy(forceId) === 'none' &&
    !ForceDiplomacyService.isPlayerOverlord(forceId) &&
    ForceRelationService.getPlayerFavor(forceId) <= HOSTILE_FAVOR
  );
}

function declareWar(forceId: string): boolean {
  const force = getForceDefinition(forceId);
  if (!force || !ForceDiplomacyService.declareWar(forceId, { initiatedBy: 'npc' })) return false;
  const month = GameTimeService.totalMonths;
  getPending().forceIds.delete(forceId);
  publishPlayerThreat({
    id: `player-threat:declaration:${forceId}:${month}`,
    kind: 'war_declaration',
    attackerForceId: forceId,
    attackerName: force.name,
    occurredAtMonth: month,
  });
  return true;
}

function wantsChallengeWar(forceId: string): boolean {
  return (
    isChallenge() &&
    hatesPlayer(forceId) &&
    canNpcAttackParty(forceId) &&
    ForceSettlementService.isIndependent(forceId) &&
    !ForceDiplomacyService.isPlayerOverlord(forceId) &&
    !['vassal', 'subordinate', 'war'].includes(ForceDiplomacyService.getDiplomacy(forceId))
  );
}

/** A force that wants war and can't declare it yet is tried again every month. */
function tryChallengeDeclaration(forceId: string): boolean {
  if (!wantsChallengeWar(forceId)) {
    getPending().forceIds.delete(forceId);
    return false;
  }
  getPending().forceIds.add(forceId);
  return (
    hasPlayerBorderContact(forceId) &&
    ForceDiplomacyService.getPlayerTruceRemainingMonths(forceId) === 0 &&
    declareWar(forceId)
  );
}

/** A hostile neighbour that has found the sect weak enough may declare war. Returns whether it did. */
export function tryDeclareWarOnPlayer(forceId: string): boolean {
  if (!canNpcAttackParty(forceId) || !hasPlayerBorderContact(forceId) || !isInclinedToDeclareWar(forceId))
    return false;
  if (isChallenge() && hatesPlayer(forceId)) return tryChallengeDeclaration(forceId);
  const slotId = getCurrentSave()?.slotId ?? 'unknown';
  const roll = unitRoll(`npc-war-declare-player:${slotId}:${forceId}:${GameTimeService.totalMonths}`);
  return roll < getDeclarationChance(ForceRelationService.getPlayerFavor(forceId)) && declareWar(forceId);
}

/** Finds the forces that wait to declare war. Runs once for each loaded game. */
export function seedPendingDeclarations(): void {
  const pending = getPending();
  if (pending.isSeeded) return;
  pending.isSeeded = true;
  tryAllDeclarations();
}

export function tryAllDeclarations(): void {
  for (const { id } of listForces()) tryChallengeDeclaration(id);
}

export function tryPendingDeclarations(): void {
  for (const forceId of [...getPending().forceIds]) tryChallengeDeclaration(forceId);
}

/** Only a loss of favour provokes a declaration at once; after a gain it waits for the next month. */
export function followFavorChange({ leftId, rightId, delta }: ForceRelationChange): void {
  if (!isChallenge() || (leftId !== PLAYER_OWNER && rightId !== PLAYER_OWNER)) return;
  const forceId = leftId === PLAYER_OWNER ? rightId : leftId;
  if (delta < 0) tryChallengeDeclaration(forceId);
  else if (hatesPlayer(forceId)) getPending().forceIds.add(forceId);
}
