import { callGuarded } from '../../base/guard';
import type { SectAdvancementSnapshot } from '../SectAdvancementService';
import { findFarmland, findNewPeak, findSeat, findSlot, findUpgrade, findWork } from './buildingCounsels';
import type { Counsel } from './Counsel';
import {
  describeNextGate,
  findBoost,
  findBreakthrough,
  findJourney,
  findLoadout,
  findTechnique,
  findTraining,
} from './memberCounsels';
import { findPills, findPurchase, findStrengthening } from './pillCounsels';
import {
  findCommission,
  findEarlyMasters,
  findGarrison,
  findLand,
  findOffices,
  findPeakElders,
  findRecruits,
  findReplacement,
  findStewards,
  findUrgentAffairs,
} from './sectCounsels';

/** Which of the requirements for the next level are met. */
type Standing = Readonly<Record<'power' | 'prestige', boolean>>;

/**
 * Each finds one kind of counsel, or null if there is nothing of this kind to do. It must be null once the advice has been
 * followed, and as long as the player would be refused. All are asked while a panel opens, so a millisecond or two is the
 * most that each may take.
 */
type Finder = (isMet: Standing) => Counsel | null;

/** What only serves the combat power. */
const forPower =
  (find: () => Counsel | null): Finder =>
  isMet =>
    isMet.power ? null : find();

/** The most worthwhile first. */
const COUNSELS: readonly Finder[] = [
  forPower(findBreakthrough),
  forPower(findBoost),
  forPower(findRecruits),
  forPower(findLoadout),
  forPower(findTechnique),
  findNewPeak,
  forPower(findSeat),
  isMet => findCommission(isMet.prestige),
  forPower(findOffices),
  forPower(findPeakElders),
  forPower(findPills),
  forPower(findStrengthening),
  forPower(findPurchase),
  forPower(findReplacement),
  forPower(findGarrison),
  forPower(findJourney),
  forPower(findFarmland),
  forPower(findStewards),
  forPower(findSlot),
  forPower(findUpgrade),
  forPower(findTraining),
  forPower(findEarlyMasters),
  forPower(findWork),
  forPower(findLand),
  // The mark on the affairs' button names them too.
  findUrgentAffairs,
];

const MOST_COUNSELS = 3;

/** Empty if the sect can rise now, and at the highest level. What only time can do is told if there is nothing else. */
export function listCounsels(snapshot: SectAdvancementSnapshot): Counsel[] {
  const { requirement, canAdvance, meetsCombatPower, meetsPrestige } = snapshot;
  if (!requirement || canAdvance) return [];
  const isMet = { power: meetsCombatPower, prestige: meetsPrestige };
  const found: Counsel[] = [];
  const addFrom = (find: Finder) => {
    const counsel = find(isMet);
    if (counsel) found.push(counsel);
  };
  for (const find of COUNSELS) {
    // One that fails must not keep the main hall from opening.
    callGuarded('listCounsels', addFrom, find);
    if (found.length === MOST_COUNSELS) break;
  }
  if (found.length > 0) return found;
  return [
    { text: meetsCombatPower ? '眼下没有无职弟子能胜任的委托，每年正月任务堂会有新的' : describeNextGate() },
  ];
}
