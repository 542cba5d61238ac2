import type { ForceRuntimeState } from '../../../expansion/conquest/ForceRuntimeState';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import type { ForceDiplomacyState } from '../../ForceRelationRecord';
import { ForceRelationService } from '../../ForceRelationService';
import { PLAYER_RELATION_PARTY_ID } from '../../relations/favorRecords';

/** How a force stands toward the sect at this moment. */
export interface ForceStanding {
  readonly force: ForceDefinition;
  readonly favor: number;
  readonly state: ForceDiplomacyState;
  readonly truceMonths: number;
  /** Null for an independent force. */
  readonly runtime: ForceRuntimeState | null;
  readonly isDefeated: boolean;
  readonly isVassal: boolean;
  readonly isOverlord: boolean;
}

export function readStanding(force: ForceDefinition): ForceStanding {
  const { id } = force;
  const runtime = ForceSettlementService.getRuntimeState(id);
  return {
    force,
    favor: ForceRelationService.getPlayerFavor(id),
    state: ForceDiplomacyService.getDiplomacy(id),
    truceMonths: ForceDiplomacyService.getPlayerTruceRemainingMonths(id),
    runtime,
    isDefeated: runtime?.status === 'defeated',
    isVassal: runtime?.status === 'vassal',
    isOverlord: ForceDiplomacyService.isPlayerOverlord(id),
  };
}

/** Subscribes to everything that a force's card and drawer show. Returns the unsubscribe functions. */
export function watchForces(refresh: () => void): (() => void)[] {
  return [
    ForceKnowledgeService.onChanged(refresh),
    ForceDiplomacyService.onChanged(refresh),
    ForceRelationService.onChanged(({ leftId, rightId }) => {
      if (leftId === PLAYER_RELATION_PARTY_ID || rightId === PLAYER_RELATION_PARTY_ID) refresh();
    }),
    // An envoy who has set out blocks the next one.
    TaskRepository.onBoardChanged(refresh),
  ];
}
