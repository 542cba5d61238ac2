import { NO_PENDING_GONGFA } from '../clearedFields';
import type { DiscipleRecord } from '../DiscipleRecord';
import { createEmptyLoadoutSlots } from '../DiscipleTypes';

export type WorldCreatureKind = 'wild_beast' | 'yaoxiu';

declare module '../DiscipleRecord' {
  interface DiscipleRecord {
    /** Absent for humans. */
    worldCreatureKind?: WorldCreatureKind | null;
    /** 1 when absent. */
    innateBodyStatMultiplier?: number;
  }
}

interface BodyStats {
  hp: number;
  attack: number;
  defense: number;
  speed: number;
}

interface BeastFamily {
  readonly portraitId: string;
  /** The species that represents the family on the map. */
  readonly species: string;
  /** Substrings that identify this family in a beast's name. */
  readonly keywords: readonly string[];
}

/** A name belongs to the first family one of whose keywords it contains. */
export const BEAST_FAMILIES: readonly BeastFamily[] = Object.freeze([
  { portraitId: 'canid', species: '青背狼', keywords: ['狼', '狐'] },
  { portraitId: 'feline', species: '赤纹豹', keywords: ['虎', '豹'] },
  { portraitId: 'ape', species: '裂山猿', keywords: ['猿'] },
  { portraitId: 'horned', species: '铁角犀', keywords: ['犀', '鹿'] },
  { portraitId: 'reptile', species: '腐甲蜥', keywords: ['鳄', '蜥'] },
  { portraitId: 'serpent', species: '碧鳞蟒', keywords: ['蟒', '蛇'] },
  { portraitId: 'avian', species: '铁羽雕', keywords: ['雕', '鸦', '鸥', '鸟'] },
  { portraitId: 'arthropod', species: '赤甲蝎', keywords: ['蝎', '蛛', '虫'] },
  { portraitId: 'bat', species: '岩翼蝠', keywords: ['蝠'] },
  { portraitId: 'behemoth', species: '玄岩熊', keywords: ['熊', '兽'] },
]);

/** The fallback for beasts that match no family. */
export const UNKNOWN_BEAST_FAMILY = BEAST_FAMILIES.at(-1)!;

export const WILD_BEAST_BODY_STAT_MULTIPLIER = 1.2;

/** The first stage of 金丹, from which a beast is intelligent and uses equipment like a human. */
const FIRST_YAOXIU_REALM = 15;
const MIN_BODY_MULTIPLIER = 0.1;

export function findBeastFamily(name: string | null | undefined): BeastFamily | null {
  if (!name) return null;
  return BEAST_FAMILIES.find(({ keywords }) => keywords.some(keyword => name.includes(keyword))) ?? null;
}

export function isYaoxiuRealm(realm: number | null | undefined): boolean {
  return Number.isFinite(realm) && Math.floor(realm!) >= FIRST_YAOXIU_REALM;
}

/** Returns the stats unchanged when the multiplier is 1. */
export function applyInnateBodyStatMultiplier<Stats extends BodyStats>(
  stats: Stats,
  multiplier: number | null | undefined,
): Stats | BodyStats {
  const factor = Number.isFinite(multiplier) ? Math.max(MIN_BODY_MULTIPLIER, multiplier!) : 1;
  if (factor === 1) return stats;
  const scale = (stat: number) => Math.max(1, Math.round(stat * factor));
  return {
    hp: scale(stats.hp),
    attack: scale(stats.attack),
    defense: scale(stats.defense),
    speed: scale(stats.speed),
  };
}

type NamedCreature = Pick<DiscipleRecord, 'name' | 'worldCreatureKind'>;

/** Null for those who use a human portrait. */
export function getWorldCreaturePortraitId(creature: NamedCreature): string | null {
  if (creature.worldCreatureKind !== 'wild_beast') return null;
  return (findBeastFamily(creature.name) ?? UNKNOWN_BEAST_FAMILY).portraitId;
}

export function getWorldCreaturePortraitPath(creature: NamedCreature): string | null {
  const id = getWorldCreaturePortraitId(creature);
  return id && `textures/common/creature_portraits/${id}`;
}

/** Turns a freshly generated person into a beast that fights with its body alone. */
export function applyWildBeastForm(creature: DiscipleRecord, multiplier: number): void {
  creature.worldCreatureKind = 'wild_beast';
  creature.innateBodyStatMultiplier = multiplier;
  creature.currentGongfaId = null;
  Object.assign(creature, NO_PENDING_GONGFA);
  creature.equippedWeaponProductId = null;
  creature.equippedWeaponInstanceId = null;
  creature.equippedActiveShentongId = null;
  creature.equippedTalismanProductIds = createEmptyLoadoutSlots();
  creature.equippedPillProductIds = createEmptyLoadoutSlots();
  creature.talents = creature.talents.map(({ slot }) => ({ slot, talentId: null, grade: null }));
}
