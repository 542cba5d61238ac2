import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { readNumber, readOneOf } from '../base/fields';
import { ListenerSet } from '../base/ListenerSet';
import { RecordRepository } from '../core/log/RecordRepository';
import { getCurrentSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import { sumPower } from '../members/stats/CombatPowerService';
import { EconomyRepository } from '../sect/economy/EconomyRepository';
import { SectAdvancementService } from '../sect/SectAdvancementService';
import { TaskRefreshService } from '../tasks/TaskRefreshService';
import { getForceDefinition } from '../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../world/forces/ForceKnowledgeService';
import { isLivingMember } from '../world/rosters/ForceRosterMember';
import type { WorldState } from '../world/WorldState';
import { defaultDiplomacy } from './ForceRelation';
import { type ForceDiplomacyState, getPlayerVassalage } from './ForceRelationRecord';
import { ForceRelationService } from './ForceRelationService';
import { clampFavor, PLAYER_RELATION_PARTY_ID } from './relations/favorRecords';
import {
  getPeaceLingShiRate,
  getPowerRatio,
  PLAYER_PEACE_TRUCE_MONTHS,
  type PlayerPeaceOffer,
} from './relations/PeaceOfferRules';
import { getUnorderedPairKey, restrictFor } from './wars/truces';

const SPECIAL_STATES = ['alliance', 'trade', 'vassal', 'subordinate', 'war'] as const;
const WAR_FAVOR_LOSS = 40;
/** The top of the hostile tier. */
const MAX_FAVOR_AFTER_DECLARATION = -21;
const PEACE_FAVOR_GAIN = 20;

const changed = new ListenerSet<{ forceId: string; state: ForceDiplomacyState }>('ForceDiplomacyService');

const getPlayerPairKey = (forceId: string) => getUnorderedPairKey(forceId, PLAYER_RELATION_PARTY_ID);

/** The running game's world, if the force is in the catalog. */
function findWorldOf(forceId: string): WorldState | null {
  return getForceDefinition(forceId) && (getCurrentSave()?.world ?? null);
}

/** The same, unless the force has been captured or destroyed. */
function findWorldOfIndependent(forceId: string): WorldState | null {
  const world = findWorldOf(forceId);
  return world?.forceRuntimeById[forceId] ? null : world;
}

/** The state decides which forces publish commissions, so the board is checked before anyone is told. */
function announce(forceId: string, state: ForceDiplomacyState): void {
  TaskRefreshService.notifyKnownSourcesChanged();
  changed.notify({ forceId, state });
}

function changeState(world: WorldState | null, forceId: string, state: ForceDiplomacyState): boolean {
  if (!world) return false;
  world.forceDiplomacyById[forceId] = state;
  announce(forceId, state);
  return true;
}

/** Capturing its overlord frees the sect. The settlement checks the commission board itself. */
function settleCapturedForce(forceId: string, state: ForceDiplomacyState): void {
  const world = findWorldOf(forceId);
  if (!world) return;
  if (world.playerVassalage?.overlordForceId === forceId) delete world.playerVassalage;
  world.forceDiplomacyById[forceId] = state;
  changed.notify({ forceId, state });
}

/** The diplomatic state of each force toward the sect: war, peace with its truce, trade and vassalage. */
export class ForceDiplomacyService {
  static onChanged(listener: (forceId: string, state: ForceDiplomacyState) => void): () => void {
    return changed.add(({ forceId, state }) => listener(forceId, state));
  }

  static getDiplomacy(forceId: string): ForceDiplomacyState {
    const stored = getCurrentSave()?.world.forceDiplomacyById[forceId];
    return readOneOf(stored, SPECIAL_STATES, defaultDiplomacy());
  }

  static isAtWar(forceId: string): boolean {
    return ForceDiplomacyService.getDiplomacy(forceId) === 'war';
  }

  static isPlayerOverlord(forceId: string): boolean {
    return getPlayerVassalage(getCurrentSave())?.overlordForceId === forceId;
  }

  static getPlayerTruceRemainingMonths(forceId: string): number {
    const untilMonth = getCurrentSave()?.world.npcWarTruceUntilMonthByPair[getPlayerPairKey(forceId)];
    return Math.max(0, Math.ceil(readNumber(untilMonth, 0) - GameTimeService.totalMonths));
  }

  /** How long a truce still forbids the sect to declare war. On its overlord it may do so at any time. */
  static getMonthsUntilWar(forceId: string): number {
    if (ForceDiplomacyService.isPlayerOverlord(forceId)) return 0;
    return ForceDiplomacyService.getPlayerTruceRemainingMonths(forceId);
  }

  // War and peace

  /** Returns whether the two are at war afterwards. War on its overlord makes the sect independent, truce or not. */
  static declareWar(forceId: string, { initiatedBy }: { initiatedBy?: 'npc' } = {}): boolean {
    const world = findWorldOfIndependent(forceId);
    if (!world) return false;
    const isVassal = ForceDiplomacyService.isPlayerOverlord(forceId);
    if (isVassal) {
      if (initiatedBy === 'npc') return false;
      delete world.playerVassalage;
      delete world.npcWarTruceUntilMonthByPair[getPlayerPairKey(forceId)];
    } else if (ForceDiplomacyService.isAtWar(forceId)) {
      return true;
    } else if (ForceDiplomacyService.getPlayerTruceRemainingMonths(forceId) > 0) {
      return false;
    }
    // The state comes first: a favour listener declares war on a low favour unless there is one already.
    world.forceDiplomacyById[forceId] = 'war';
    ForceRelationService.setPlayerFavor(forceId, ForceDiplomacyService.getFavorAfterDeclaration(forceId));
    ForceKnowledgeService.markForceKnown(forceId);
    const cause = initiatedBy ?? (isVassal ? 'vassal' : 'player');
    RecordRepository.addMajor('force', 'war_declared', [getForceDefinition(forceId)!.name, cause]);
    announce(forceId, 'war');
    return true;
  }

  /** What a declaration of war would leave of the force's favour. */
  static getFavorAfterDeclaration(forceId: string): number {
    const favor = ForceRelationService.getPlayerFavor(forceId) - WAR_FAVOR_LOSS;
    return clampFavor(Math.min(favor, MAX_FAVOR_AFTER_DECLARATION));
  }

  /** The combat power of all living members of the sect and of the force. */
  static getPowers(forceId: string) {
    const opponents = ForceKnowledgeService.getForceMembers(forceId)
      .filter(isLivingMember)
      .map(({ disciple }) => disciple);
    return {
      playerPower: SectAdvancementService.getTotalCombatPower(),
      opponentPower: sumPower(opponents),
    };
  }

  /** Null unless the force is at war with the sect. */
  static createPlayerPeaceOffer(forceId: string): PlayerPeaceOffer | null {
    if (!findWorldOf(forceId) || !ForceDiplomacyService.isAtWar(forceId)) return null;
    const { playerPower, opponentPower } = ForceDiplomacyService.getPowers(forceId);
    const powerRatio = getPowerRatio(playerPower, opponentPower);
    const lingShiRate = getPeaceLingShiRate(powerRatio);
    const currentLingShi = EconomyRepository.getLingShi();
    return {
      forceId,
      offeredAtMonth: GameTimeService.totalMonths,
      playerPower,
      opponentPower,
      powerRatio,
      lingShiRate,
      currentLingShi,
      lingShiAmount: Math.ceil(currentLingShi * lingShiRate),
      truceMonths: PLAYER_PEACE_TRUCE_MONTHS,
    };
  }

  /** Pays the offer's price and makes peace. The caller must then call back the force's armies. */
  static acceptPlayerPeaceOffer({ forceId, lingShiAmount }: PlayerPeaceOffer): ActionResult {
    if (!ForceDiplomacyService.isAtWar(forceId)) return refuse('双方已经不处于战争状态');
    if (!findWorldOfIndependent(forceId)) return refuse('议和条件已经变化');
    if (!EconomyRepository.spendLingShi(lingShiAmount)) return refuse('当前灵石不足，无法接受停战条件');
    ForceDiplomacyService.makePeace(forceId);
    return succeed();
  }

  static makePeace(forceId: string): boolean {
    const world = findWorldOfIndependent(forceId);
    if (!world || !ForceDiplomacyService.isAtWar(forceId)) return false;
    // State and truce come first, or a favour listener would declare war again at once.
    world.forceDiplomacyById[forceId] = 'none';
    restrictFor(world.npcWarTruceUntilMonthByPair, getPlayerPairKey(forceId), PLAYER_PEACE_TRUCE_MONTHS);
    ForceRelationService.changePlayerFavor(forceId, PEACE_FAVOR_GAIN);
    RecordRepository.addMajor('force', 'war_ended', [getForceDefinition(forceId)!.name]);
    announce(forceId, 'none');
    return true;
  }

  // Trade

  /** Returns whether the two trade afterwards. */
  static establishTrade(forceId: string): boolean {
    const world = findWorldOfIndependent(forceId);
    const state = ForceDiplomacyService.getDiplomacy(forceId);
    if (!world) return false;
    return state === 'none' ? changeState(world, forceId, 'trade') : state === 'trade';
  }

  /** Returns whether there was a trade to end. */
  static endTrade(forceId: string): boolean {
    const isTrading = ForceDiplomacyService.getDiplomacy(forceId) === 'trade';
    return isTrading && changeState(findWorldOf(forceId), forceId, 'none');
  }

  // Vassals

  static setVassal(forceId: string): void {
    settleCapturedForce(forceId, 'vassal');
  }

  static markDefeated(forceId: string): void {
    settleCapturedForce(forceId, 'none');
  }

  static releaseVassal(forceId: string, keepsTrade: boolean): boolean {
    return changeState(findWorldOf(forceId), forceId, keepsTrade ? 'trade' : 'none');
  }

  /** Makes the sect the force's vassal, in place of any earlier overlord. Only in challenge mode. */
  static establishPlayerVassalage(forceId: string): boolean {
    const world = findWorldOfIndependent(forceId);
    if (!world || getCurrentSave()?.setup?.mode !== 'challenge') return false;
    world.playerVassalage = {
      overlordForceId: forceId,
      startedAtMonth: GameTimeService.totalMonths,
      tributeRemainderTenths: 0,
      totalTributePaid: 0,
    };
    ForceKnowledgeService.markForceKnown(forceId);
    return changeState(world, forceId, 'none');
  }
}
