/*
 * Brings a fallen member back to life and into the sect's work, for a pill or for a watched ad.
 * Both ways check the member, restore the record, refresh the speed and tell the other services,
 * and report to their own listeners last. A pill is taken from the inventory before the record
 * changes, and the perfect kind strengthens the member after the common restoration. That order
 * matters, because the lifespan is worked out from the data of the fall and the old bone root.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ListenerSet } from '../../base/ListenerSet';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { NO_CULTIVATION_PILL } from '../../members/clearedFields';
import { refreshDiscipleRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { raiseToNaturalLifespan } from '../../members/generation/DiscipleLifespan';
import { endRest, getRecoveredStatus } from '../../members/memberRest';
import { isFallen } from '../../members/membership';
import { HOME_LOCATION } from '../../members/whereabouts';
import { adOrGift } from '../../shell/services/RewardedAdService';
import { CultivationService } from '../cultivation/CultivationService';
import { refreshSpeed } from '../cultivation/CultivationSpeed';
import { PillToxicityService } from './PillToxicityService';
import { OUT_OF_STOCK_REASON } from './pillUseRules';

export interface RevivePillDefinition {
  readonly productId: string;
  readonly name: string;
  readonly gradeName: string;
  readonly summary: string;
  /** The highest realm that the pill can revive; null means any. */
  readonly maxRealm: number | null;
  /** The revived member has at least this many years left. */
  readonly lifespanYears: number;
  /** Also strengthens the member, and works only once for each. */
  readonly perfect: boolean;
}

export interface RevivePillResult {
  disciple: DiscipleRecord;
  pill: RevivePillDefinition;
}

const REVIVE_PILLS: readonly RevivePillDefinition[] = Object.freeze(
  (
    [
      ['pill_fansheng', '返生丹', '凡级', '复活凡人、炼气期；不限陨落时长', 9, 1],
      ['pill_huihun', '回魂丹', '精级', '复活筑基及以下；不限陨落时长', 14, 3],
      ['pill_huanyang', '还阳丹', '灵级', '复活金丹及以下；不限陨落时长', 19, 5],
      ['pill_niepan', '涅槃丹', '宝级', '复活元婴及以下；不限陨落时长', 24, 8],
      ['pill_huanhun', '还魂丹', '道级', '复活渡劫及以下；不限陨落时长', 49, 10],
      ['pill_taisuhuitian', '太素回天丹', '仙级', '无视限制，完美复生；每人仅一次', null, 10],
    ] as const
  ).map(([productId, name, gradeName, summary, maxRealm, lifespanYears]) => {
    // The pill without a realm limit is the perfect one; giving another pill a null limit would
    // make it perfect too.
    return { productId, name, gradeName, summary, maxRealm, lifespanYears, perfect: maxRealm === null };
  }),
);

type RevivalStrength = Pick<RevivePillDefinition, 'lifespanYears' | 'perfect'>;

const AD_REVIVAL: RevivalStrength = { lifespanYears: 1, perfect: false };
const PERFECT_REVIVAL_YEARS = 10;
const PERFECT_REVIVAL_BONE_ROOT = 10;

/** The lifespan with which a fallen member returns. */
export function getRevivedLifespan(member: DiscipleRecord, revival: RevivalStrength): number {
  // Counts from the age at death and never shortens a lifespan: age 90 with 8 years gives 98, but
  // a lifespan of 6240 at age 800 stays 6240.
  const lifespan = Math.max(member.lifespan, (member.fallenAge ?? member.age) + revival.lifespanYears);
  if (!revival.perfect) return lifespan;
  const boneRoot = member.boneRoot + PERFECT_REVIVAL_BONE_ROOT;
  // Works on a copy, so asking for the lifespan leaves the member as it was. The stronger bone
  // root is already included, so this must be called before the bone root is raised on the record
  // itself.
  const revived = { ...member, boneRoot, lifespan: lifespan + PERFECT_REVIVAL_YEARS };
  // A load would apply the stronger bone root's lifespan, so it must not wait for one.
  raiseToNaturalLifespan(revived);
  return revived.lifespan;
}

function restore(member: DiscipleRecord, revival: RevivalStrength): void {
  const now = GameTimeService.totalMonths;
  // Must run before the fields of the fall are cleared below. Falling in month 600 and returning
  // in 640 adds 40, on top of earlier deaths; a missing month adds 0.
  member.monthsSpentDead = (member.monthsSpentDead ?? 0) + Math.max(0, now - (member.fallenAtMonth ?? now));
  member.lifespan = getRevivedLifespan(member, revival);
  // Age goes back to that at death, so the time spent dead does not count as lived.
  member.age = member.fallenAge ?? member.age;
  Object.assign(member, {
    status: getRecoveredStatus(member),
    // Otherwise automatic work would go on looking for the member at the place of death.
    location: HOME_LOCATION,
    fallenAtMonth: null,
    fallenAge: null,
    fallenReason: null,
    currentTask: null,
    ...NO_CULTIVATION_PILL,
  } satisfies Partial<DiscipleRecord>);
  endRest(member);
  // Death has ended the outbreak's rest, and toxicity is otherwise only cleared when that rest ends.
  if (member.pillToxicityRecoveryMonth !== null) PillToxicityService.clear(member);
}

function perfect(member: DiscipleRecord, { productId }: RevivePillDefinition): void {
  // A count above zero makes getUseBlockReason refuse this pill to the member from now on.
  member.memberPillUses[productId] = (member.memberPillUses[productId] ?? 0) + 1;
  // The lifespan was already worked out with these points in restore, so only the bone root itself
  // is left to raise here.
  member.boneRoot += PERFECT_REVIVAL_BONE_ROOT;
  refreshDiscipleRealmCeiling(member);
  // Clearing first leaves just the pill's own toxicity. Without it, 80 plus 35 would reach the cap
  // and start an outbreak on revival.
  PillToxicityService.clear(member);
  PillToxicityService.addFromPill(member, productId);
}

function rejoinSect(member: DiscipleRecord): void {
  refreshSpeed(member);
  DiscipleRepository.notifyMemberRevived(member.id);
  CultivationService.emitReadyForCultivation(member);
}

/** Brings fallen members back, by a pill or after a rewarded ad. Listeners hear of successes only. */
export class RevivePillService {
  private static readonly revivedByPill = new ListenerSet<RevivePillResult>('RevivePillService');
  private static readonly revivedByAd = new ListenerSet<DiscipleRecord>('RevivePillService');

  static listDefinitions(): readonly RevivePillDefinition[] {
    return REVIVE_PILLS;
  }

  static getDefinition(productId: string): RevivePillDefinition | null {
    return REVIVE_PILLS.find(pill => pill.productId === productId) ?? null;
  }

  static getUseBlockReason(member: DiscipleRecord, pill: RevivePillDefinition): string | null {
    if (!isFallen(member)) return '仅已陨落成员可服用复活丹';
    if (!InventoryRepository.has(pill.productId)) return OUT_OF_STOCK_REASON;
    if (pill.perfect && member.memberPillUses[pill.productId]) return '该成员已接受过一次太素回天丹复生';
    // The limit is inclusive: a maxRealm of 24 revives realm 24 and refuses 25.
    return pill.maxRealm !== null && member.realm > pill.maxRealm ? '该复活丹不足以复生此境界成员' : null;
  }

  static use(member: DiscipleRecord, pill: RevivePillDefinition): ActionResult {
    const reason = RevivePillService.getUseBlockReason(member, pill);
    if (reason) return refuse(reason);
    // Taking the pill can still fail after the check. Nothing on the member has changed yet, so a
    // refusal here leaves the member fallen as before.
    if (!InventoryRepository.remove(pill.productId, 1)) return refuse(OUT_OF_STOCK_REASON);
    restore(member, pill);
    if (pill.perfect) perfect(member, pill);
    rejoinSect(member);
    RevivePillService.revivedByPill.notify({ disciple: member, pill });
    return succeed();
  }

  /** Works at any realm. The caller has shown the ad. */
  static reviveFromAd(member: DiscipleRecord): ActionResult {
    if (!isFallen(member))
      return refuse(adOrGift('仅已陨落成员可以通过广告复生', '仅已陨落成员可以借天机复生'));
    restore(member, AD_REVIVAL);
    rejoinSect(member);
    RevivePillService.revivedByAd.notify(member);
    return succeed();
  }

  static onResult(listener: (result: RevivePillResult) => void): () => void {
    return RevivePillService.revivedByPill.add(listener);
  }

  static onAdResult(listener: (member: DiscipleRecord) => void): () => void {
    return RevivePillService.revivedByAd.add(listener);
  }
}
