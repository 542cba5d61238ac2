/*
 * Draws the talents of a generated NPC so that they fit its craft, spirit root and, where
 * possible, its force's weapon. Ordered pools of talent ids are built and checked once at load.
 * Each draw then fixes the number of awakened slots and fills them in turn, passing the talents
 * held so far to the candidate search. The result depends on the order of the calls to `random`,
 * so adding or moving one changes what a given seed produces.
 */
import { pickOne, pickWeighted } from '../../base/random';
import type { WeaponType } from '../../catalogs/WeaponType';
import type { TalentSlot } from '../DiscipleRecord';
import { TALENT_SLOT_NUMBERS } from '../DiscipleTypes';
import { TALENT_CATALOG } from '../talents/TalentCatalog';
import {
  getTalentWeapon,
  isTalentCompatibleWithSpiritRoot,
  listTalentCandidates,
} from '../talents/TalentDraws';
import type { TalentDefinition } from '../talents/TalentTypes';
import type { NpcSpecialty } from './NpcSpecialty';
import type { NpcTierConfig } from './NpcTierTable';

/** The chance that a member of a force with a preferred weapon gets a talent for it, where one is possible. */
const PREFERRED_WEAPON_CHANCE = 0.75;

/**
 * A talent with one of these effect kinds joins the wudao pool, so new catalog entries of these
 * kinds are included without a change here.
 */
const FIGHTER_EFFECTS: readonly string[] = [
  'weapon_attack',
  'weapon_shentong',
  'attribute_shentong',
  'universal_shentong',
  'root_stat',
];

function findIds(test: (talent: TalentDefinition) => boolean): string[] {
  return TALENT_CATALOG.filter(test).map(talent => talent.id);
}

const SPECIALTY_POOLS: Readonly<Record<NpcSpecialty, readonly string[]>> = {
  wudao: ['wudao_tongshen', ...findIds(talent => FIGHTER_EFFECTS.includes(talent.effect.kind))],
  dandao: ['danxin_miaoshou', 'liandan_shengliao', 'liandan_jiasu', 'liandan_shuangbei'],
  lianqi: ['qiaoduo_tiangong', 'lianqi_shengliao', 'lianqi_jiasu', 'lianqi_shuangbei'],
  zhenfa: ['zhendao_tiancheng', 'zhenfa_zengxiao'],
  fulu: ['fuyi_tongling', 'fulu_shengliao', 'fulu_jiasu', 'fulu_shuangbei'],
};
/**
 * Used for dandao alone, after its own pool and before the general one.
 */
const HERB_POOL = ['caomu_qinhe', 'yaoyuan_zengyi', 'lingzhi_miaofa'];
const GENERAL_POOL = [
  ...findIds(({ category }) => category === 'cultivation' || category === 'fate'),
  'wanfa_ronghui',
  'gongfa_tiancheng',
  'shengcun_tiancheng',
  'huti_tiancheng',
  'lingdong_tiancheng',
];

/**
 * A mistyped id would otherwise go unnoticed, since a pool merely filters the eligible talents and
 * the id would never match.
 */
function assertKnownTalents(ids: readonly string[]): void {
  const known = new Set(TALENT_CATALOG.map(talent => talent.id));
  const unknown = ids.find(id => !known.has(id));
  if (unknown) throw new Error(`[NpcGenerator] 天赋候选池引用了不存在的id：${unknown}`);
}

assertKnownTalents([...Object.values(SPECIALTY_POOLS).flat(), ...HERB_POOL, ...GENERAL_POOL]);

/** The talent pools of each specialty, best match first; the whole catalog comes last. */
const POOLS_BY_SPECIALTY = Object.fromEntries(
  Object.entries(SPECIALTY_POOLS).map(([specialty, ids]) => [
    specialty,
    [ids, ...(specialty === 'dandao' ? [HERB_POOL] : []), GENERAL_POOL].map(pool => new Set(pool)),
  ]),
) as unknown as Readonly<Record<NpcSpecialty, readonly ReadonlySet<string>[]>>;

/**
 * Returns the first pool that still has an eligible talent, not a mixture of pools. Once none of
 * the four dandao ids is eligible, for example, the herb pool is used, then the general one, then
 * anything eligible.
 */
function listCandidates(
  spiritRootId: string,
  specialty: NpcSpecialty,
  held: readonly TalentDefinition[],
): readonly TalentDefinition[] {
  const eligible = listTalentCandidates(spiritRootId, held);
  for (const pool of POOLS_BY_SPECIALTY[specialty]) {
    const candidates = eligible.filter(talent => pool.has(talent.id));
    if (candidates.length > 0) return candidates;
  }
  if (eligible.length > 0) return eligible;
  // Last resort when nothing is eligible: what isn't held yet, preferably compatible with the
  // root. Held talents are recognised by object identity, so `held` must contain the catalog's own
  // objects.
  const left = TALENT_CATALOG.filter(talent => !held.includes(talent));
  const compatible = left.filter(talent => isTalentCompatibleWithSpiritRoot(talent, spiritRootId));
  return compatible.length > 0 ? compatible : left;
}

/** Draws talents that suit the specialty; slots beyond the awakened ones stay empty. */
export function drawNpcTalents(
  random: () => number,
  config: NpcTierConfig,
  spiritRootId: string,
  specialty: NpcSpecialty,
  preferredWeapon: WeaponType | undefined,
): TalentSlot[] {
  const awakenedCount = pickWeighted(random, config.awakenedCount)!;
  const held: TalentDefinition[] = [];
  return TALENT_SLOT_NUMBERS.map(slot => {
    // With a count of 2, slots 1 and 2 are filled and the later ones stay empty without using a
    // random number.
    if (slot > awakenedCount) return { slot, talentId: null, grade: null };
    let candidates = listCandidates(spiritRootId, specialty, held);
    // Searches only the pool already chosen, so a weapon talent in a later pool doesn't count.
    const ofWeapon = preferredWeapon
      ? candidates.filter(talent => getTalentWeapon(talent) === preferredWeapon)
      : [];
    // The chance is rolled only if a matching talent exists. When the roll fails, the full list is
    // used, which still includes the weapon's talents: with 1 match among 4 and an even pick, the
    // total chance is 0.75 + 0.25 / 4, about 81%.
    if (ofWeapon.length > 0 && random() < PREFERRED_WEAPON_CHANCE) candidates = ofWeapon;
    const talent = pickOne(random, candidates);
    if (!talent) throw new Error('[NpcGenerator] 天赋目录不足，无法填满已觉醒槽位');
    // Must happen before the next slot is drawn, because listCandidates takes the held talents
    // into account.
    held.push(talent);
    return { slot, talentId: talent.id, grade: pickWeighted(random, config.talentGrade)! };
  });
}
