import { isNumber, isNumberFrom } from '../../base/fields';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runUntil, type Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import type { ChallengeRelationPowerRecord } from '../ForceRelationRecord';
import { PLAYER_RELATION_PARTY_ID as PLAYER } from './favorRecords';

/** A force counts as the sect's rival up to this many times its power. */
const RIVAL_POWER_FACTOR = 2;
const SLICE_STEPS = 16;
const SLICE_MS = 1;

interface Survey {
  readonly partyId: string;
  readonly year: number;
  readonly steps: Steps<void>;
}

/** Sums the combat power of the sect and of its neighbours once a year, a few members per frame. Challenge mode only. */
export class PowerSurveys {
  private readonly pendingYears = new Map<string, number>();
  /** A party whose survey failed is left alone for the rest of that month. */
  private readonly skippedMonths = new Map<string, number>();
  private running: Survey | null = null;

  constructor(private readonly save: GameSave) {}

  /** Whether the force is known to be weak enough to take offence at a sect of another level. */
  isRival(forceId: string): boolean {
    const record = this.getAnnualPower(forceId);
    return Boolean(this.getAnnualPower(PLAYER)?.complete && record?.complete && this.isWithinReach(record));
  }

  /** Queues the surveys that are missing or out of date. */
  request(forceIds: readonly string[], year: number): void {
    if (forceIds.length === 0) return;
    for (const partyId of [PLAYER, ...forceIds]) {
      const isCurrent = !this.isUndecided(partyId) && this.getAnnualPower(partyId)!.year >= year;
      if (isCurrent || this.isSkipped(partyId)) continue;
      this.pendingYears.set(partyId, Math.max(year, this.pendingYears.get(partyId) ?? year));
    }
  }

  /** Whether `isRival` still depends on a survey for any of the forces. An earlier year's result is good enough. */
  isAwaited(forceIds: readonly string[]): boolean {
    if (forceIds.length === 0) return false;
    const partyIds = this.isUndecided(PLAYER) ? [PLAYER] : forceIds;
    return partyIds.some(partyId => this.isUndecided(partyId) && !this.isSkipped(partyId));
  }

  /** Works for one slice. Returns whether a survey ended. */
  advance(): boolean {
    this.running ??= this.startNext();
    if (!this.running || !this.runSlice(this.running)) return false;
    const { partyId, year } = this.running;
    if (this.pendingYears.get(partyId) === year) this.pendingYears.delete(partyId);
    this.running = null;
    return true;
  }

  private getAnnualPower(partyId: string): ChallengeRelationPowerRecord | null {
    const record = this.save.world.challengeRelationPowerByPartyId?.[partyId];
    const isSound =
      record &&
      isNumberFrom(0, record.power) &&
      isNumber(record.year) &&
      typeof record.complete === 'boolean';
    return isSound ? record : null;
  }

  private getRivalLimit(): number {
    return RIVAL_POWER_FACTOR * (this.getAnnualPower(PLAYER)?.power ?? Number.POSITIVE_INFINITY);
  }

  private isWithinReach({ power }: ChallengeRelationPowerRecord): boolean {
    return power <= this.getRivalLimit();
  }

  /** A count that stopped early settles the matter only until the sect has caught up with it. */
  private isUndecided(partyId: string): boolean {
    const record = this.getAnnualPower(partyId);
    return !record || (!record.complete && this.isWithinReach(record));
  }

  private isSkipped(partyId: string): boolean {
    return this.skippedMonths.get(partyId) === GameTimeService.totalMonths;
  }

  private skip(partyId: string): void {
    this.skippedMonths.set(partyId, GameTimeService.totalMonths);
  }

  /** The sect goes first, since its power limits the other counts. */
  private startNext(): Survey | null {
    const [first] = this.pendingYears.keys();
    if (!first) return null;
    const partyId = this.pendingYears.has(PLAYER) ? PLAYER : first;
    const year = this.pendingYears.get(partyId)!;
    return { partyId, year, steps: this.collectAnnualPower(partyId, year) };
  }

  private runSlice({ partyId, steps }: Survey): boolean {
    try {
      return runUntil(steps, Time.now() + SLICE_MS, SLICE_STEPS);
    } catch (error) {
      console.warn('[ForceRelationService] 本次外交战力统计已跳过', error);
      this.skip(partyId);
      return true;
    }
  }

  /** Null when the party cannot be surveyed now. */
  private findMembers(partyId: string): Iterable<DiscipleRecord> | null {
    if (partyId === PLAYER) {
      const roster = DiscipleRepository.getRuntimeRosterView();
      return DiscipleRepository.iterateNonFallenRoster(roster, roster.length, true);
    }
    if (this.isUndecided(PLAYER)) return null;
    return this.save.world.forceRosters?.[partyId]?.map(({ disciple }) => disciple) ?? null;
  }

  private *collectAnnualPower(partyId: string, year: number): Steps<void> {
    const members = this.findMembers(partyId);
    if (!members) {
      this.skip(partyId);
      return;
    }
    const limit = partyId === PLAYER ? Number.POSITIVE_INFINITY : this.getRivalLimit();
    let power = 0;
    for (const member of members) {
      // The dead take no step: an old force has more of them than living members.
      if (member.status === 'fallen') continue;
      power += calculateDiscipleCombatPower(member);
      if (power > limit) break;
      yield;
    }
    (this.save.world.challengeRelationPowerByPartyId ??= {})[partyId] = {
      power,
      complete: power <= limit,
      year,
    };
  }
}
