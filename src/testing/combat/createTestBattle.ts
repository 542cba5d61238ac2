/*
 * Builds reproducible random battles for tests of the combat engine. One seeded generator feeds
 * each draw in turn, from the team sizes through the fighters to the formation and the kind of
 * enemy, so adding, removing or moving a draw changes the battles that existing seeds give. The
 * players are taken from the current roster, so a game must be running, while the enemies are made
 * from scratch.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { mulberry32, rollBetween } from '../../base/random';
import { ARRAY_PLATE_CATALOG } from '../../catalogs/recipes/ArrayPlateCatalog';
import { FUPU_CATALOG } from '../../catalogs/recipes/FupuCatalog';
import { WEAPON_QIPU_CATALOG } from '../../catalogs/recipes/WeaponQipuCatalog';
import { ACTIVE_SHENTONG_CATALOG } from '../../catalogs/shentong/ShentongCatalog';
import type { CombatEnemyGroup, IndividualCombatTask } from '../../combat/IndividualCombatEngine';
import { SPIRIT_ROOTS } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { COMBAT_PILLS } from '../../members/loadout/CombatPillTable';
import { createTestMember } from '../members';

/**
 * The group's type is narrowed so that each enemy is known to carry a full disciple record, which
 * tests can read and change like a player's.
 */
export interface TestBattle {
  task: IndividualCombatTask;
  players: DiscipleRecord[];
  group: CombatEnemyGroup & { members: { disciple: DiscipleRecord }[] };
}

/**
 * Fixes both team sizes. The two draws for them are then skipped, so a seed can give other
 * fighters with a size than without one.
 */
export interface TestBattleSize {
  readonly players: number;
  readonly enemies: number;
}

type Random = () => number;

const TEAM_PLATES = ARRAY_PLATE_CATALOG.filter(({ formationClass }) => formationClass === 'team');
/**
 * The top of each grade's range of realms; drawFighter starts nine below it. Refined fighters lie
 * between 10 and 19, dao between 50 and 59 and immortal between 80 and 89, so 40 to 49 and 60 to
 * 79 are not drawn.
 */
const HIGHEST_REALMS: Readonly<Record<Grade, number>> = {
  common: 9,
  refined: 19,
  spirit: 29,
  treasure: 39,
  dao: 59,
  immortal: 89,
};

/**
 * An empty list gives undefined despite the declared type, since the index is then 0. Callers
 * whose list may be empty must allow for that.
 */
const pick = <Item>(random: Random, list: readonly Item[]) => list[Math.floor(random() * list.length)];

/**
 * Five slots, each empty about half the time. Slots are drawn independently, so a product can
 * occur twice.
 */
function fillSlots(random: Random, products: readonly { productId: string }[]): (string | null)[] {
  return Array.from({ length: 5 }, () => (random() < 0.5 ? pick(random, products).productId : null));
}

/** Random combat attributes and equipment for a fighter of this grade. */
function drawFighter(random: Random, grade: Grade): Partial<DiscipleRecord> {
  const ofGrade = <Item extends { grade: Grade }>(list: readonly Item[]) =>
    list.filter(item => item.grade === grade);
  const weapon = random() < 0.8 ? pick(random, ofGrade(WEAPON_QIPU_CATALOG)) : null;
  // A fighter gets only an art that fits the drawn weapon. Unarmed, the comparison is with
  // undefined, which rules out arts tied to a weapon type. The list may be empty, and the id then
  // falls back to null.
  const shentong = ofGrade(ACTIVE_SHENTONG_CATALOG).filter(art => art.weaponType === weapon?.weaponType);
  const highestRealm = HIGHEST_REALMS[grade];
  return {
    realm: rollBetween(random, Math.max(0, highestRealm - 9), highestRealm),
    boneRoot: rollBetween(random, 20, 300),
    insight: rollBetween(random, 20, 150),
    spiritRootId: pick(random, SPIRIT_ROOTS).id,
    equippedWeaponProductId: weapon?.productId ?? null,
    equippedActiveShentongId: pick(random, shentong)?.id ?? null,
    equippedTalismanProductIds: fillSlots(random, ofGrade(FUPU_CATALOG)),
    equippedPillProductIds: fillSlots(random, COMBAT_PILLS),
    currentHp: random() < 0.2 ? rollBetween(random, 0, 500) : null,
  };
}

/**
 * A seeded battle between random fighters of one grade: copies of the sect's first members against a
 * wild group, a force or a local controller.
 */
export function createTestBattle(seed: number, size?: TestBattleSize): TestBattle {
  const random = mulberry32(seed);
  // Consecutive seeds go through the grades in turn, so a run of seeds covers them evenly. The
  // seed must be a whole number and not negative, or the index finds no grade.
  const grade = GRADES[seed % GRADES.length];
  const roster = DiscipleRepository.getRuntimeRosterView();
  // At most twelve players are drawn, or fewer in a small sect. A requested size above the
  // roster's length is cut to it by the slice below.
  const playerCount = size?.players ?? rollBetween(random, 1, Math.min(12, roster.length));
  const enemyCount = size?.enemies ?? rollBetween(random, 1, 12);
  // A function, so that each fighter gets a roll of their own.
  const drawSkills = () => ({ wudao: rollBetween(random, 20, 250) });
  // Deep copies keep the battle from changing the sect's own records. Ids are kept, but names are
  // replaced by numbered ones, because fightCheckedBattle recognises the actors of events by name
  // and needs them distinct.
  const players = roster.slice(0, playerCount).map((member, index) => ({
    ...structuredClone(member),
    ...drawFighter(random, grade),
    name: `甲${index}`,
    skills: { ...member.skills, ...drawSkills() },
  }));
  const members = Array.from({ length: enemyCount }, (_, index) => ({
    disciple: createTestMember({
      ...drawFighter(random, grade),
      id: `enemy_${seed}_${index}`,
      name: `乙${index}`,
      skills: drawSkills(),
    }),
  }));
  // Spread into the group, one of these gives it no source, a force or a local controller, each
  // equally likely.
  const source = [{}, { sourceForceId: 'force_1' }, { sourceLocalControllerCellId: 'qorvin_cell_7' }];
  return {
    task: {
      id: `task_${seed}`,
      startMonth: 12,
      outboundMonths: 3,
      locationId: 'qorvin_cell_7',
      teamFormationTemplateId: random() < 0.5 ? pick(random, TEAM_PLATES).productId : null,
    },
    players,
    group: { id: `group:高:${seed}`, members, ...pick(random, source) },
  };
}
