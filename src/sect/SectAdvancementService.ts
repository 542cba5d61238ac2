/*
 * Compares the sect's prestige and combat power with the demands of the next level and raises the
 * sect when both suffice. `getSnapshot` only reads, and `tryAdvance` decides by its result, so
 * both follow the same rule. An advancement writes the level to the save, raises the linked
 * buildings, adds a major record and then tells its listeners, who find all of that done.
 */
import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { ListenerSet } from '../base/ListenerSet';
import { RecordRepository } from '../core/log/RecordRepository';
import { getCurrentSave } from '../core/save/currentSave';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { sumPower } from '../members/stats/CombatPowerService';
import { BuildingRepository } from './buildings/BuildingRepository';
import { EconomyRepository } from './economy/EconomyRepository';
import {
  getSectAdvancementRequirement,
  SECT_LEVEL_BUILDING_IDS,
  type SectAdvancementRequirement,
} from './SectAdvancementTable';
import { getSectLevelDefinition, MAX_SECT_LEVEL, normalizeSectLevel } from './SectLevelConfig';

export interface SectAdvancementSnapshot {
  currentLevel: number;
  /** Null at the highest level, like `requirement`. Both thresholds then count as met. */
  targetLevel: number | null;
  requirement: SectAdvancementRequirement | null;
  prestige: number;
  combatPower: number;
  meetsPrestige: boolean;
  meetsCombatPower: boolean;
  canAdvance: boolean;
}

/** Raises the sect one level at a time. Prestige and combat power are only compared, never spent. */
export class SectAdvancementService {
  private static readonly advanced = new ListenerSet<number>('SectAdvancementService');

  /** The listener gets the new sect level. */
  static onAdvanced(listener: (level: number) => void): () => void {
    // The returned function removes the listener again.
    return SectAdvancementService.advanced.add(listener);
  }

  /** The sum over all living members, officers included. */
  static getTotalCombatPower(): number {
    return sumPower(DiscipleRepository.listLiving());
  }

  static getSnapshot(): SectAdvancementSnapshot {
    // A missing save counts as level 1. A stored 3.8 is read as 3, and 40 as 12.
    const currentLevel = normalizeSectLevel(getCurrentSave()?.sect.level);
    // At level 12 this asks for level 13, which has no row, and so gets null.
    const requirement = getSectAdvancementRequirement(currentLevel + 1);
    const prestige = EconomyRepository.getShengWang();
    const combatPower = SectAdvancementService.getTotalCombatPower();
    // Reaching a threshold exactly is enough: with 100 demanded, 100 passes and 99 doesn't.
    const meetsPrestige = !requirement || prestige >= requirement.requiredPrestige;
    const meetsCombatPower = !requirement || combatPower >= requirement.requiredCombatPower;
    // `canAdvance` has to test the requirement itself, because without one both thresholds count
    // as met.
    return {
      currentLevel,
      targetLevel: currentLevel < MAX_SECT_LEVEL ? currentLevel + 1 : null,
      requirement,
      prestige,
      combatPower,
      meetsPrestige,
      meetsCombatPower,
      canAdvance: requirement !== null && meetsPrestige && meetsCombatPower,
    };
  }

  static tryAdvance(): ActionResult<{ previousLevel: number; level: number }> {
    const save = getCurrentSave();
    if (!save) return refuse('当前没有可用存档');
    const { currentLevel, targetLevel, requirement, meetsPrestige, meetsCombatPower } =
      SectAdvancementService.getSnapshot();
    // The highest level has no requirement either, so it is tested first to get its own reason.
    if (targetLevel === null) return refuse('宗门已臻十二阶圆满');
    if (!requirement) return refuse('下一阶升阶条件尚未配置');
    // The case in which both fall short must precede the single ones, or its message could never
    // appear.
    if (!meetsPrestige && !meetsCombatPower) return refuse('声望与宗门总战力均未达标');
    if (!meetsPrestige) return refuse('宗门声望尚未达到升阶要求');
    if (!meetsCombatPower) return refuse('宗门总战力尚未达到升阶要求');

    // Binding after the level has risen would raise the peak halls without notifying anybody.
    BuildingRepository.ensureInitialized();
    save.sect.level = targetLevel;
    // The sect's level is already written here, so a listener called during this loop reads the
    // new one, though later buildings in the list still have their old level.
    for (const id of SECT_LEVEL_BUILDING_IDS) BuildingRepository.setLevel(id, targetLevel);
    const { numeral, title } = getSectLevelDefinition(targetLevel);
    RecordRepository.addMajor('shanmen', 'sect_advanced', [numeral, title]);
    SectAdvancementService.advanced.notify(targetLevel);
    return succeed({ previousLevel: currentLevel, level: targetLevel });
  }
}
