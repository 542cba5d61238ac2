import { readNumber } from '../base/fields';
import { once } from '../base/once';
import { rollBetween } from '../base/random';
import { toWholeNumber } from '../base/rounding';
import { getCurrentSave, perSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import type { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { getForceDefinition } from '../world/forces/ForceCatalog';
import { AnnualFavorDrift, getNearbyDistanceLimit } from './relations/AnnualFavorDrift';
import {
  clampFavor,
  type ForceRelationChange,
  favorChanged,
  findRecord,
  PLAYER_RELATION_PARTY_ID,
  readFavor,
  updateRecord,
} from './relations/favorRecords';

type MonthMark = 'lastDiplomaticVisitMonth' | 'lastTradeNegotiationMonth';

const SMALL_ENCOUNTER_CHANCE = 0.8;

const getBinding = perSave((): { drift: AnnualFavorDrift | null } => ({ drift: null }));

const followClock = once(() => {
  GameTimeService.onMonthPassed(() => getBinding().drift?.passMonth(), 'ForceRelationAnnualChanges');
  GameTimeService.onBackgroundFrame(() => getBinding().drift?.advanceAnnualPower());
});

function writeMark(forceId: string, mark: MonthMark, month: number): boolean {
  return updateRecord(PLAYER_RELATION_PARTY_ID, forceId, { [mark]: toWholeNumber(month) });
}

function readMark(forceId: string, mark: MonthMark): number | null {
  if (!getForceDefinition(forceId)) return null;
  return readNumber(findRecord(PLAYER_RELATION_PARTY_ID, forceId)?.[mark], null);
}

/** The favour between any two parties, from -100 to 100. A party is the player's sect or a force. */
export class ForceRelationService {
  static getFavorBetween(a: string, b: string): number {
    return readFavor(a, b);
  }

  /** Returns the resulting favour. */
  static setFavorBetween(a: string, b: string, value: number): number {
    const previous = ForceRelationService.getFavorBetween(a, b);
    const favor = clampFavor(value);
    if (favor === previous) return previous;
    if (!updateRecord(a, b, { favor, lastChangedMonth: GameTimeService.totalMonths })) return previous;
    favorChanged.notify({ leftId: a, rightId: b, favor, delta: favor - previous });
    return favor;
  }

  /** Returns the resulting favour. Near the ends of the range less than `delta` is applied. */
  static changeFavorBetween(a: string, b: string, delta: number): number {
    const favor = ForceRelationService.getFavorBetween(a, b) + Math.round(readNumber(delta, 0));
    return ForceRelationService.setFavorBetween(a, b, favor);
  }

  static getPlayerFavor(forceId: string): number {
    return ForceRelationService.getFavorBetween(PLAYER_RELATION_PARTY_ID, forceId);
  }

  static setPlayerFavor(forceId: string, value: number): number {
    return ForceRelationService.setFavorBetween(PLAYER_RELATION_PARTY_ID, forceId, value);
  }

  static changePlayerFavor(forceId: string, delta: number): number {
    return ForceRelationService.changeFavorBetween(PLAYER_RELATION_PARTY_ID, forceId, delta);
  }

  /** Listeners run after the new value is stored, so they may change favour themselves. */
  static onChanged(listener: (change: ForceRelationChange) => void): () => void {
    return favorChanged.add(listener);
  }

  static markDiplomaticVisit(forceId: string, month = GameTimeService.totalMonths): boolean {
    return writeMark(forceId, 'lastDiplomaticVisitMonth', month);
  }

  static markTradeNegotiation(forceId: string, month = GameTimeService.totalMonths): boolean {
    return writeMark(forceId, 'lastTradeNegotiationMonth', month);
  }

  static getLastDiplomaticVisitMonth(forceId: string): number | null {
    return readMark(forceId, 'lastDiplomaticVisitMonth');
  }

  static getLastTradeNegotiationMonth(forceId: string): number | null {
    return readMark(forceId, 'lastTradeNegotiationMonth');
  }

  /** The size of a favour change after a chance encounter, from 1 to 5. Always takes two draws. */
  static rollEncounterFavorMagnitude(random: () => number): number {
    return random() < SMALL_ENCOUNTER_CHANCE ? rollBetween(random, 1, 2) : rollBetween(random, 3, 5);
  }

  // The yearly drift and the distances that it depends on

  /** Binds the drift to the loaded game and its cells, and settles the years that are due. */
  static ensureAnnualChangesStarted(cells: WorldMapCellData): void {
    const save = getCurrentSave();
    if (!save) return;
    const binding = getBinding();
    if (binding.drift?.distances.cells !== cells) binding.drift = new AnnualFavorDrift(save, cells);
    followClock();
    binding.drift.settleAnnualChanges();
  }

  /** False until the loaded game's cells are bound; every distance reads as the limit until then. */
  static isNearbyCacheReady(): boolean {
    return getBinding().drift !== null;
  }

  /** Steps from the cell to the sect's land, at most 10, or 21 in challenge mode. */
  static getPlayerBorderDistance(cellId: string): number {
    return getBinding().drift?.distances.getCellDistance(cellId) ?? getNearbyDistanceLimit(getCurrentSave());
  }

  /** The same for the force's nearest cell. */
  static getForcePlayerBorderDistance(forceId: string): number {
    return (
      getBinding().drift?.distances.getForceDistance(forceId) ?? getNearbyDistanceLimit(getCurrentSave())
    );
  }
}
