// Who holds a seat, and who may take one. Nothing here notifies: callers report their changes with `commitSeats`.
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_STATUS_NAMES, type DiscipleStatus } from '../../members/DiscipleTypes';
import { isFallen, isUnoccupied } from '../../members/membership';
import { HOME_LOCATION } from '../../members/whereabouts';
import { releaseIdleContinuousProduction } from '../../production/ContinuousProduction';
import { getBuildingLevelConfig } from '../../sect/buildings/BuildingCatalog';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { type TrainingGroundMemberRecord, trainingGroundSection } from './TrainingGroundSection';

export const TRAINING_GROUND_ID = 'trainingGround';
export const TRAINING_LOCATION = '武峰·演武堂';

const STATUS_REASONS: Partial<Record<DiscipleStatus, string>> = {
  injured: '受伤静养中',
  secluded: '闭关中',
  out: '外出中',
};

/** The number of seats, and the most points that one member can gain in a lifetime. */
export function getTrainingLimits(level = BuildingRepository.getLevel(TRAINING_GROUND_ID)) {
  const config = getBuildingLevelConfig(TRAINING_GROUND_ID, level);
  return { capacity: config?.trainingSlots ?? 3, gainCap: config?.trainingWudaoGainCap ?? 10 };
}

/** The stored record, or a new one that isn't stored yet. */
export function getRecordAt(rosterIndex: number | null): TrainingGroundMemberRecord {
  const stored = rosterIndex === null ? undefined : trainingGroundSection.state.members[rosterIndex];
  return stored ?? { progressMonths: 0, gainedWudao: 0, active: false, automatic: false };
}

export function hasReachedCap(rosterIndex: number | null): boolean {
  return getRecordAt(rosterIndex).gainedWudao >= getTrainingLimits().gainCap;
}

function enter(member: DiscipleRecord): void {
  member.status = 'training';
  member.location = TRAINING_LOCATION;
}

function leave(rosterIndex: number): void {
  getRecordAt(rosterIndex).active = false;
  const member = DiscipleRepository.getByRosterIndex(rosterIndex);
  if (!member || member.currentTask) return;
  if (member.status === 'training') member.status = 'cultivating';
  // Also for a member who was hurt in the seat: automatic work takes only those who are at home.
  if (member.location === TRAINING_LOCATION) member.location = HOME_LOCATION;
}

/** A load rebuilds members without their status, so it is restored from the records, lowest roster index first. */
function restoreSeats(): Set<number> {
  const seats = new Set<number>();
  for (const [key, { active }] of Object.entries(trainingGroundSection.state.members)) {
    if (!active) continue;
    const index = Number(key);
    const member = DiscipleRepository.getByRosterIndex(index);
    const isFree = member && !member.currentTask && (isUnoccupied(member) || member.status === 'training');
    if (isFree && !hasReachedCap(index) && seats.size < getTrainingLimits().capacity) {
      enter(member);
      seats.add(index);
    } else {
      leave(index);
    }
  }
  return seats;
}

const getSeatSet = perSave(restoreSeats);

/** The roster indices of the seated members, in the order in which they sat down. */
export function getSeats(): ReadonlySet<number> {
  return getSeatSet();
}

export function isSeated(rosterIndex: number | null): boolean {
  return rosterIndex !== null && getSeats().has(rosterIndex);
}

export function countFreeSeats(): number {
  return Math.max(0, getTrainingLimits().capacity - getSeats().size);
}

export function getUnavailableReason(member: DiscipleRecord): string | null {
  const rosterIndex = DiscipleRepository.getStableIndexOf(member);
  if (isFallen(member)) return '已陨落';
  if (isSeated(rosterIndex)) return '演武中';
  if (member.currentTask) return '正在执行外出任务';
  if (!isUnoccupied(member)) return STATUS_REASONS[member.status] ?? DISCIPLE_STATUS_NAMES[member.status];
  // Living at a branch sect doesn't show in the status.
  if (rosterIndex !== null && WorldTerritoryBuildingService.getBranchForMemberRosterIndex(rosterIndex)) {
    return STATUS_REASONS.out!;
  }
  return hasReachedCap(rosterIndex) ? '已达本级提升上限' : null;
}

export function takeSeat(member: DiscipleRecord, rosterIndex: number, automatic: boolean): void {
  getSeatSet().add(rosterIndex);
  trainingGroundSection.state.members[rosterIndex] = {
    ...getRecordAt(rosterIndex),
    active: true,
    automatic,
    enteredAtMonth: GameTimeService.totalMonths,
  };
  enter(member);
  releaseIdleContinuousProduction(rosterIndex);
}

export function freeSeat(rosterIndex: number): void {
  getSeatSet().delete(rosterIndex);
  leave(rosterIndex);
}

/** Call it right before setting the member's new status. Returns whether the member held a seat. */
export function leaveSeatForOtherActivity(rosterIndex: number | null): boolean {
  if (rosterIndex === null || !isSeated(rosterIndex)) return false;
  freeSeat(rosterIndex);
  commitSeats([rosterIndex]);
  return true;
}

/** Frees the seats of members who have been hurt, have left or can gain no more. Returns their roster indices. */
export function freeLostSeats(): number[] {
  const lost = [...getSeats()].filter(index => {
    const member = DiscipleRepository.getByRosterIndex(index);
    return member?.status !== 'training' || member.currentTask || hasReachedCap(index);
  });
  lost.forEach(freeSeat);
  return lost;
}

export function commitSeats(changedRosterIndices: readonly number[]): void {
  trainingGroundSection.commit();
  if (changedRosterIndices.length > 0) {
    DiscipleRepository.notifyRuntimeChangedForRosterIndices(changedRosterIndices);
  }
}
