import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import { BorderDistances } from './BorderDistances';
import { applyDrift, rollAnnualDelta } from './FavorDriftRules';
import {
  type ForceRelationChange,
  favorChanged,
  PLAYER_RELATION_PARTY_ID as PLAYER,
  readFavor,
  updateRecord,
} from './favorRecords';
import { PowerSurveys } from './PowerSurveys';

const CHALLENGE_RULES_VERSION = 1;
const CHALLENGE_PENALTY = 2;

/** Land at this many steps from the sect's, or more, is not nearby. */
export function getNearbyDistanceLimit(save: GameSave | null): number {
  return save?.setup?.mode === 'challenge' ? 21 : 10;
}

/**
 * The yearly drift of favour in one game. Nearby forces of the sect's own level take part. In challenge mode only sects
 * do, but also those of other levels that are weak enough, and their favour sours.
 */
export class AnnualFavorDrift {
  readonly distances: BorderDistances;
  private readonly isChallenge: boolean;
  private readonly surveys: PowerSurveys;

  constructor(
    private readonly save: GameSave,
    cells: WorldMapCellData,
  ) {
    this.isChallenge = save.setup?.mode === 'challenge';
    this.distances = new BorderDistances(cells, getNearbyDistanceLimit(save));
    this.surveys = new PowerSurveys(save);
    if (this.isChallenge && save.world.challengeRelationRulesVersion !== CHALLENGE_RULES_VERSION) {
      save.world.challengeRelationRulesVersion = CHALLENGE_RULES_VERSION;
      save.world.lastAnnualForceRelationYear = GameTimeService.getDate().year;
    }
  }

  passMonth(): void {
    this.settleAnnualChanges();
    const { year, month } = GameTimeService.getDate();
    // Asked for a month ahead, so that the results are there when the year turns.
    if (month === MONTHS_PER_YEAR) this.requestAnnualPower(year + 1);
  }

  advanceAnnualPower(): void {
    if (this.surveys.advance()) this.settleAnnualChanges();
  }

  /** Applies every year that is due. Challenge mode applies only the current one, once its surveys allow. */
  settleAnnualChanges(): void {
    const { world } = this.save;
    const { year } = GameTimeService.getDate();
    const lastYear = world.lastAnnualForceRelationYear;
    if (lastYear >= year || this.surveys.isAwaited(this.requestAnnualPower(year))) return;

    const forces = this.listNeighbors().filter(
      force => this.isOfSectLevel(force) || (this.isChallenge && this.surveys.isRival(force.id)),
    );
    const changes: ForceRelationChange[] = [];
    for (let dueYear = this.isChallenge ? year : lastYear + 1; dueYear <= year; dueYear++) {
      changes.push(...forces.flatMap(force => this.drift(force, dueYear) ?? []));
    }
    world.lastAnnualForceRelationYear = year;
    if (changes.length > 0) {
      GameTimeService.deferMonthUiTask(() => this.announce(changes), 'annual-force-relations');
    }
  }

  /** Returns the ids of the forces whose part in the drift depends on their power. */
  private requestAnnualPower(year: number): string[] {
    if (!this.isChallenge) return [];
    const forceIds = this.listNeighbors()
      .filter(force => !this.isOfSectLevel(force))
      .map(({ id }) => id);
    this.surveys.request(forceIds, year);
    return forceIds;
  }

  private listNeighbors(): ForceDefinition[] {
    const { forceRuntimeById } = this.save.world;
    return this.distances
      .listNearbyForces()
      .filter(
        ({ id, type }) =>
          forceRuntimeById[id]?.status !== 'defeated' && (type === 'sect' || !this.isChallenge),
      );
  }

  private isOfSectLevel({ level }: ForceDefinition): boolean {
    return level === normalizeSectLevel(this.save.sect.level);
  }

  private drift(force: ForceDefinition, year: number): ForceRelationChange | null {
    const roll = rollAnnualDelta(force, `${this.save.slotId}|${this.save.setup?.seed ?? 1}|${year}`);
    const previous = readFavor(PLAYER, force.id);
    const favor = applyDrift(previous, this.isChallenge ? roll - CHALLENGE_PENALTY : roll);
    if (favor === previous) return null;
    updateRecord(PLAYER, force.id, { favor, lastChangedMonth: year * MONTHS_PER_YEAR });
    return { leftId: PLAYER, rightId: force.id, favor, delta: favor - previous };
  }

  private announce(changes: readonly ForceRelationChange[]): void {
    if (getCurrentSave() === this.save) for (const change of changes) favorChanged.notify(change);
  }
}
