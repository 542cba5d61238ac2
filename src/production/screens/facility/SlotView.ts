import { GRADE_NAMES, GRADES, type Grade } from '../../../base/Grade';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getContinuousProductionWaitText } from '../../ContinuousProduction';
import type { Facility } from '../../facility/Facility';
import type { FacilityRecipe } from '../../facility/FacilityDescription';
import { getSlotGrade, getSlotTimer, isWorking, type Timer, type WorkSlot } from '../../facility/WorkSlot';
import type { FacilityScreen } from './FacilityScreen';

export type SlotState = 'locked' | 'empty' | 'building' | 'upgrading' | 'working' | 'idle';

/** What every piece of a facility's panel is given. */
export interface FacilityView {
  /** Owns the popups. */
  readonly panel: GameNode;
  readonly screen: FacilityScreen;
  readonly facility: Facility;
}

/** One furnace, desk or field as it is when the panel is built. */
export interface SlotView extends FacilityView {
  readonly slot: WorkSlot;
  /** Counted from 1. */
  readonly slotNumber: number;
  readonly state: SlotState;
  readonly isSelected: boolean;
  readonly name: string;
  readonly grade: Grade;
  readonly gradeName: string;
  readonly recipe: FacilityRecipe | null;
  readonly worker: DiscipleRecord | null;
  readonly timer: Timer | null;
  /** Of the running construction, upgrade or batch. */
  readonly monthsLeft: number;
  /** Empty unless continuous work is waiting. */
  readonly waitText: string;
}

function getState(slot: WorkSlot): SlotState {
  if (slot.status === 'building' || slot.status === 'upgrading') return slot.status;
  if (!slot.built) return slot.unlocked ? 'empty' : 'locked';
  return isWorking(slot) ? 'working' : 'idle';
}

export function viewSlot(view: FacilityView, slot: WorkSlot): SlotView {
  const { facility, screen } = view;
  const timer = getSlotTimer(slot);
  const grade = getSlotGrade(slot);
  return {
    ...view,
    slot,
    slotNumber: facility.slots.indexOf(slot) + 1,
    state: getState(slot),
    isSelected: slot.built && slot === facility.selectedSlot,
    name: screen.slotNames[slot.level - 1],
    grade,
    gradeName: GRADE_NAMES[grade],
    recipe: facility.getRecipe(slot),
    worker: facility.getWorker(slot),
    timer,
    monthsLeft: timer ? Math.max(0, timer.completesAtMonth - GameTimeService.totalMonths) : 0,
    waitText: getContinuousProductionWaitText(slot),
  };
}

/** Slots and rooms have six levels, one for each grade. */
export function getLevelGradeName(level: number): string {
  return GRADE_NAMES[GRADES[level - 1]];
}
