import { rollByKey } from '../../../base/random';
import { resolveEquippedShentong } from '../../../combat/Combatant';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import { deriveFinalCombatStats } from '../../../members/stats/FinalCombatStatsService';
import { getDamageAfterDefense } from '../../../production/guard_array/ArrayDamageRules';
import { MountainGuardArrayNexusService as GuardArray } from '../../../production/guard_array/MountainGuardArrayNexusService';
import type {
  SectDefenseCombatBridge,
  SectDefenseEnemy,
} from '../../../production/guard_array/sectDefenseDay';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { createPlayerSide, isAvailable, listArmyMembers } from '../sides';

/**
 * How many of the army storm the array on one day, which decides how long arrays last. With this number, an array of the
 * best grade that the sect can make mostly holds for the month against armies of the sect's own level and about every
 * second time against stronger ones. One of the grade below mostly breaks.
 */
const STORMING_PARTY_SIZE = 10;
const INJURY_MONTHS = 6;

/** What an army and the guards do to each other while the guard array stands between them. */
export class SiegeBattle implements SectDefenseCombatBridge {
  /** The guards whose combat art the array has charged since their last blow. */
  private readonly chargedGuardIds = new Set<string>();

  constructor(readonly war: NpcWarRecord) {}

  listLivingEnemies(): SectDefenseEnemy[] {
    return listArmyMembers(this.war)
      .filter(member => isAvailable(member))
      .map(member => {
        const { hp, defense } = deriveFinalCombatStats(member);
        return { id: member.id, name: member.name, currentHp: hp, defense };
      });
  }

  /** The strongest first, because an array covers only so many. */
  listEffectiveGuardMemberIds(): string[] {
    const ids = createPlayerSide(this.war.targetCellId)?.memberIds ?? [];
    const powers = new Map(
      ids.map(id => [id, calculateDiscipleCombatPower(DiscipleRepository.getById(id)!)]),
    );
    return ids.sort((a, b) => powers.get(b)! - powers.get(a)!);
  }

  /** Light wounds aren't kept: a blow fells the enemy with a chance equal to the share of health that it takes. */
  applyEnemyDamage(enemyId: string, damage: number, day: number): void {
    const { id: warId, attackerForceId } = this.war;
    const enemy = listArmyMembers(this.war).find(({ id }) => id === enemyId);
    const roll = rollByKey(`${warId}:blow:${day}:${enemyId}:${damage}`);
    if (enemy && roll < damage / deriveFinalCombatStats(enemy).hp)
      WorldNpcGenerator.markForceMemberInjured(attackerForceId, enemyId, INJURY_MONTHS);
  }

  addActiveShentongCharge(memberId: string): void {
    this.chargedGuardIds.add(memberId);
  }

  /** A party of the army strikes the array, and the guards behind it strike back at the strongest of the party. */
  storm(day: number): void {
    const { id: warId } = this.war;
    if (!GuardArray.isBlockingSectEntry(warId)) return;
    const getPlace = ({ id }: DiscipleRecord) => rollByKey(`${warId}:storm:${day}:${id}`);
    const party = listArmyMembers(this.war)
      .sort((a, b) => getPlace(a) - getPlace(b))
      .slice(0, STORMING_PARTY_SIZE)
      .filter(member => isAvailable(member))
      .map(member => ({ id: member.id, ...deriveFinalCombatStats(member) }))
      .sort((a, b) => b.attack - a.attack);
    for (const { attack } of party) GuardArray.applyIncomingArrayAttack(warId, attack);
    if (party.length > 0) this.applyEnemyDamage(party[0].id, this.strikeBack(party[0].defense), day);
  }

  /** The damage of all guards together. Once the array has broken there are none. */
  private strikeBack(defense: number): number {
    const { id: warId } = this.war;
    const guardIds = this.listEffectiveGuardMemberIds().slice(0, GuardArray.getMaxGuardMembers(warId));
    const damages = guardIds.map((id, index) => {
      const guard = DiscipleRepository.getById(id)!;
      const stats = deriveFinalCombatStats(guard);
      const health = { maxHp: stats.hp, currentHp: stats.hp };
      const { attack } = GuardArray.applyGuardMemberStats(warId, index, { ...stats, ...health });
      const multiplier = this.chargedGuardIds.delete(id)
        ? resolveEquippedShentong(guard).shentongMultiplier
        : 1;
      return getDamageAfterDefense(attack * multiplier, defense);
    });
    return damages.reduce((sum, damage) => sum + damage, 0);
  }
}
