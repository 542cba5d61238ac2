// How slots on continuous work hold their members against other work.
import {
  FACILITY_KINDS,
  FACILITY_STORES,
  type ProductionFacilityKind,
} from './facility/stored/facilityStores';
import {
  isBetweenBatches,
  isContinuous,
  isWaiting,
  isWorking,
  setContinuous,
  type WorkSlot,
} from './facility/WorkSlot';

const CONTINUOUS_WORK_NAMES: Readonly<Record<ProductionFacilityKind, string>> = {
  alchemy: '持续炼丹',
  refining: '持续炼器',
  talisman: '持续制符',
  formation: '持续制盘',
  gardening: '持续种植',
};

/** Slots store only the text of the refusal that makes them wait, so after a load nothing else tells the reason. */
const MATERIAL_SHORTAGE = /材料|种源.*不足|不足.*种源|符箓不足，祭祀/;

/** The first facility with a slot that names the member and passes the test. */
function findFacilityOf(
  rosterIndex: number | null,
  test: (slot: WorkSlot) => boolean,
): ProductionFacilityKind | null {
  if (rosterIndex === null) return null;
  // Plain loops, because automatic work asks this for every member every month.
  for (const kind of FACILITY_KINDS) {
    for (const slot of FACILITY_STORES[kind].slots) {
      if (slot.discipleRosterIndex === rosterIndex && test(slot)) return kind;
    }
  }
  return null;
}

/** Changes the member's slots that pass the test, and tells the listeners of each facility that has one. */
function changeSlotsOf(
  rosterIndex: number | null,
  test: (slot: WorkSlot) => boolean,
  change: (slot: WorkSlot) => void,
): void {
  if (rosterIndex === null) return;
  for (const store of Object.values(FACILITY_STORES)) {
    const slots = store.slots.filter(slot => slot.discipleRosterIndex === rosterIndex && test(slot));
    slots.forEach(change);
    if (slots.length > 0) store.commit();
  }
}

/** The facility in which a batch of the member is running, whatever the member's status. */
export function findWorkingFacility(rosterIndex: number | null): ProductionFacilityKind | null {
  return findFacilityOf(rosterIndex, isWorking);
}

/**
 * Why continuous work keeps the member from other work; null when none does. From work in another slot, `forSlot`, only a
 * running batch does: two waiting slots would keep the member from each other for good.
 */
export function getContinuousProductionReservation(
  rosterIndex: number | null,
  forSlot?: WorkSlot,
): string | null {
  const kind = findFacilityOf(
    rosterIndex,
    slot => slot.built && slot.unlocked && isContinuous(slot) && (!forSlot || isWorking(slot)),
  );
  return kind && `${CONTINUOUS_WORK_NAMES[kind]}已占用，请先手动调整该工位成员`;
}

/**
 * Takes the member off every waiting slot, for work that the player has ordered. Work in another slot, `forSlot`, also
 * takes the member off slots that are being upgraded; after any other work the member can come back to them.
 */
export function releaseIdleContinuousProduction(rosterIndex: number | null, forSlot?: WorkSlot): void {
  changeSlotsOf(
    rosterIndex,
    slot => slot !== forSlot && (forSlot ? isBetweenBatches(slot) : isWaiting(slot)),
    slot => {
      slot.discipleRosterIndex = null;
      slot.continuousWaitReason = '请重新指派成员';
    },
  );
}

/** Ends all continuous work of a member. A running batch is finished first. */
export function releaseContinuousProductionForTransfer(rosterIndex: number | null): void {
  changeSlotsOf(rosterIndex, isContinuous, slot => {
    setContinuous(slot, false);
    if (slot.status === 'idle') slot.discipleRosterIndex = null;
  });
}

/** The short label of a waiting slot; empty for any other. The sacrifice platform's slots use it too. */
export function getContinuousProductionWaitText(slot: {
  readonly status?: string;
  readonly continuousCrafting?: boolean;
  readonly continuousPlanting?: boolean;
  readonly continuousSacrifice?: boolean;
  readonly continuousWaitReason?: string | null;
}): string {
  const {
    status = 'idle',
    continuousCrafting,
    continuousPlanting,
    continuousSacrifice,
    continuousWaitReason,
  } = slot;
  if (status !== 'idle' || !(continuousCrafting || continuousPlanting || continuousSacrifice)) return '';
  if (!continuousWaitReason) return '等待续作';
  return MATERIAL_SHORTAGE.test(continuousWaitReason) ? '等待材料' : '等待条件';
}
