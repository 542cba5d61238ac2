import type { Grade } from '../../base/Grade';
import { pickOne } from '../../base/random';
import { clamp } from '../../base/rounding';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import { GONGFA_SKILL_BY_FOCUS } from '../../catalogs/gongfa/GongfaRules';
import type { GongfaFocus } from '../../catalogs/gongfa/GongfaTypes';
import type { WeaponType } from '../../catalogs/WeaponType';
import { getSpiritRootElements } from '../cultivation/SpiritRootTable';
import type { TalentSlot } from '../DiscipleRecord';
import { type DiscipleSkill, TALENT_SLOT_NUMBERS } from '../DiscipleTypes';
import { getTalentDefinition, TALENT_CATALOG } from './TalentCatalog';
import { TALENT_GRADE_ORDER, type TalentDefinition } from './TalentTypes';

/** The attributes that have a technique for each focus. */
export const GONGFA_ATTRIBUTES_BY_FOCUS: ReadonlyMap<GongfaFocus, ReadonlySet<string>> = collectAttributes();

function collectAttributes(): Map<GongfaFocus, Set<string>> {
  const byFocus = new Map<GongfaFocus, Set<string>>();
  for (const { focus, attribute } of GONGFA_CATALOG) {
    byFocus.set(focus, (byFocus.get(focus) ?? new Set()).add(attribute));
  }
  return byFocus;
}

/** The focus of the techniques that amplify a skill; some skills have none. */
function getSkillFocus(skill: DiscipleSkill): GongfaFocus | undefined {
  return [...GONGFA_ATTRIBUTES_BY_FOCUS.keys()].find(focus => GONGFA_SKILL_BY_FOCUS[focus] === skill);
}

function getTalentFocus({ effect }: TalentDefinition): GongfaFocus | undefined {
  switch (effect.kind) {
    case 'skill_points':
      return getSkillFocus(effect.skill);
    case 'craft_save':
    case 'craft_speed':
    case 'craft_double':
      return getSkillFocus(effect.craft);
    case 'formation_strength':
      return 'formation';
    default:
      return undefined;
  }
}

/** A talent for a craft requires a root that can practise that craft. */
export function isTalentCompatibleWithSpiritRoot(talent: TalentDefinition, spiritRootId: string): boolean {
  const elements = getSpiritRootElements(spiritRootId);
  if (talent.effect.kind === 'attribute_shentong') return elements.includes(talent.effect.attribute);
  const focus = getTalentFocus(talent);
  if (!focus) return true;
  const attributes = GONGFA_ATTRIBUTES_BY_FOCUS.get(focus);
  return elements.some(element => attributes?.has(element));
}

const compatibleTalentsByRoot = new Map<string, readonly TalentDefinition[]>();

/** Cached per root, because loading a game calls this for hundreds of members. */
function listCompatibleTalents(spiritRootId: string): readonly TalentDefinition[] {
  let talents = compatibleTalentsByRoot.get(spiritRootId);
  if (!talents) {
    talents = TALENT_CATALOG.filter(talent => isTalentCompatibleWithSpiritRoot(talent, spiritRootId));
    compatibleTalentsByRoot.set(spiritRootId, talents);
  }
  return talents;
}

export function getTalentWeapon({ effect }: TalentDefinition): WeaponType | undefined {
  return effect.kind === 'weapon_attack' || effect.kind === 'weapon_shentong' ? effect.weapon : undefined;
}

/** A person can't hold a talent twice, two cultivation talents, two fate talents or talents for two weapons. */
function canJoin(talent: TalentDefinition, held: readonly TalentDefinition[]): boolean {
  const { id, category } = talent;
  const isSingle = category === 'cultivation' || category === 'fate';
  const weapon = getTalentWeapon(talent);
  return held.every(other => {
    if (other.id === id || (isSingle && other.category === category)) return false;
    const otherWeapon = getTalentWeapon(other);
    return !weapon || !otherWeapon || weapon === otherWeapon;
  });
}

/** What a person of this root can still awaken beside the talents held, in catalog order. */
export function listTalentCandidates(
  spiritRootId: string,
  held: readonly TalentDefinition[],
): TalentDefinition[] {
  return listCompatibleTalents(spiritRootId).filter(talent => canJoin(talent, held));
}

interface Gift {
  talent: TalentDefinition;
  grade: Grade;
}

function drawAwakenedCount(random: () => number): number {
  const roll = random();
  if (roll < 0.6) return 1;
  return roll < 0.9 ? 2 : 3;
}

function fillSlots(
  random: () => number,
  drawGift: (held: readonly TalentDefinition[]) => Gift | null,
): TalentSlot[] {
  const count = drawAwakenedCount(random);
  const held: TalentDefinition[] = [];
  return TALENT_SLOT_NUMBERS.map(slot => {
    const gift = slot <= count ? drawGift(held) : null;
    if (!gift) return { slot, talentId: null, grade: null };
    held.push(gift.talent);
    return { slot, talentId: gift.talent.id, grade: gift.grade };
  });
}

/** Four in ten draws are common grade, one in ten treasure grade. */
const TALENT_GRADE_DRAW_POOL: readonly Grade[] = [
  'common',
  'common',
  'common',
  'common',
  'refined',
  'refined',
  'refined',
  'spirit',
  'spirit',
  'treasure',
];

function drawFreshTalent(
  random: () => number,
  spiritRootId: string,
  held: readonly TalentDefinition[],
): Gift | null {
  const talent = pickOne(random, listTalentCandidates(spiritRootId, held));
  return talent ? { talent, grade: pickOne(random, TALENT_GRADE_DRAW_POOL)! } : null;
}

/** The five talent slots of a new person, one to three of them awakened. */
export function generateTalents(random: () => number, spiritRootId: string): TalentSlot[] {
  return fillSlots(random, held => drawFreshTalent(random, spiritRootId, held));
}

const HIGHEST_INHERITED_RANK = TALENT_GRADE_ORDER.indexOf('treasure');

function drawInheritedGrade(random: () => number, parentGrade: Grade): Grade {
  const rank = Math.max(0, TALENT_GRADE_ORDER.indexOf(parentGrade));
  const roll = random();
  const step = roll < 0.65 ? 0 : roll < 0.9 ? -1 : 1;
  return TALENT_GRADE_ORDER[clamp(rank + step, 0, HIGHEST_INHERITED_RANK)];
}

/** The five talent slots of a child. A talent that both parents hold is twice as likely to be inherited. */
export function generateInheritedTalents(
  random: () => number,
  spiritRootId: string,
  fatherTalents: readonly TalentSlot[],
  motherTalents: readonly TalentSlot[],
): TalentSlot[] {
  const parentGifts = [...fatherTalents, ...motherTalents].flatMap(({ talentId, grade }): Gift[] => {
    const talent = getTalentDefinition(talentId);
    return talent && grade && isTalentCompatibleWithSpiritRoot(talent, spiritRootId)
      ? [{ talent, grade }]
      : [];
  });
  return fillSlots(random, held => {
    const inheritable = parentGifts.filter(gift => canJoin(gift.talent, held));
    if (inheritable.length > 0 && random() < 0.7) {
      const { talent, grade } = pickOne(random, inheritable)!;
      return { talent, grade: drawInheritedGrade(random, grade) };
    }
    return drawFreshTalent(random, spiritRootId, held);
  });
}
