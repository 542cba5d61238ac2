import { fnv1a32 } from '../../base/random';
import { WEAPON_TYPE_NAMES, WEAPON_TYPES, type WeaponType } from '../../catalogs/WeaponType';
import type { NpcSpecialty } from '../../members/npc/NpcSpecialty';
import { FORCE_DESCRIPTIONS } from './ForceDescriptions';
import {
  type ForceCraft,
  type ForceRowExtra,
  MAJOR_FORCE_ROWS,
  type MajorForceRow,
  MINOR_FORCE_ROWS,
  type MinorForceRow,
} from './ForceRows';

export type ForceType = 'sect' | 'dynasty' | 'merchant' | 'family' | 'escort';
export type ForceAlignment = 'righteous' | 'neutral' | 'demonic';
export type ForceTradition = NpcSpecialty;
export type ForceLandmass = keyof typeof LANDMASS_CELL_COUNTS;

/** A non-player force, as defined at world generation. */
export interface ForceDefinition {
  readonly id: string;
  readonly name: string;
  readonly type: ForceType;
  /** 1 to 12 */
  readonly level: number;
  readonly alignment: ForceAlignment;
  readonly cellCount: number;
  readonly landmass: ForceLandmass;
  readonly domains: readonly string[];
  readonly tradition: ForceTradition;
  /** Set only for forces of the `wudao` tradition. */
  readonly weaponBranch?: WeaponType;
  readonly surname?: string;
  /** Where the territory begins, for forces that settle beside a certain road or harbour. */
  readonly anchorCellId?: string;
  readonly description: string;
}

export const FORCE_TYPE_NAMES: Readonly<Record<ForceType, string>> = Object.freeze({
  sect: '宗门',
  dynasty: '皇朝',
  merchant: '商会',
  family: '世家',
  escort: '镖局',
});

export const FORCE_ALIGNMENT_NAMES: Readonly<Record<ForceAlignment, string>> = Object.freeze({
  righteous: '正道',
  neutral: '中立',
  demonic: '魔道',
});

export const SECT_TRADITION_NAMES: Readonly<Record<ForceTradition, string>> = Object.freeze({
  wudao: '武宗',
  dandao: '丹宗',
  lianqi: '器宗',
  zhenfa: '阵宗',
  fulu: '符宗',
});

export const SECT_WEAPON_BRANCH_NAMES = WEAPON_TYPE_NAMES;

/** How many cells of land the forces of each landmass can hold together. */
export const LANDMASS_CELL_COUNTS = Object.freeze({
  昆仑洲: 1129,
  苍梧洲: 658,
  沧海洲: 469,
  天南洲: 130,
  金鳌岛: 67,
  雪魄岛: 64,
  瀛洲岛: 54,
  罗浮岛: 43,
  东溟岛: 37,
});

const CELL_COUNT_BY_LEVEL = [0, 3, 5, 10, 15, 22, 38, 50, 65, 85, 110, 150];
/** Forces anchored at a road or harbour need little land. */
const ROADSIDE_CELL_COUNT = 10;

const CLAN_SURNAMES = [...'叶云严于田范欧岳薛秦洛萧沈林楚'];

function readCraft(craft: ForceCraft): Pick<ForceDefinition, 'tradition' | 'weaponBranch'> {
  const weaponBranch = WEAPON_TYPES.find(type => type === craft);
  return weaponBranch
    ? { tradition: 'wudao', weaponBranch }
    : { tradition: craft as Exclude<ForceCraft, WeaponType> };
}

function readForce(row: MajorForceRow | MinorForceRow, extra: ForceRowExtra = {}): ForceDefinition {
  const [id, name, type, level, alignment, landmass, domains, craft] = row;
  return Object.freeze({
    id,
    name,
    type,
    level,
    alignment,
    cellCount: isRoadside(type) ? ROADSIDE_CELL_COUNT : CELL_COUNT_BY_LEVEL[level]!,
    landmass,
    domains: Object.freeze(domains.split('、')),
    ...readCraft(craft),
    ...(extra.surname && { surname: extra.surname }),
    ...(extra.anchorCell && { anchorCellId: `qorvin_cell_${extra.anchorCell}` }),
    description: FORCE_DESCRIPTIONS[id] ?? '',
  });
}

/** Merchants and escorts, which settle beside roads. */
export function isRoadside(type: ForceType): boolean {
  return type === 'merchant' || type === 'escort';
}

const FORCES: readonly ForceDefinition[] = Object.freeze([
  ...MAJOR_FORCE_ROWS.map(row => readForce(row)),
  ...MINOR_FORCE_ROWS.map(row => readForce(row, row[8])),
]);
const FORCE_BY_ID: ReadonlyMap<string, ForceDefinition> = new Map(FORCES.map(force => [force.id, force]));

/** Steps of the golden angle keep neighbours in the list apart in hue; two short cycles vary the rest. */
function createMinorForceColor(index: number): number {
  const hue = (137.508 * index + 17) % 360;
  const saturation = 0.46 + (index % 3) * 0.12;
  const lightness = 0.4 + ((7 * index) % 5) * 0.045;
  const spread = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    const k = (offset + hue / 30) % 12;
    return Math.round((lightness - spread * Math.max(-1, Math.min(k - 3, 9 - k, 1))) * 255);
  };
  return channel(0) * 0x10000 + channel(8) * 0x100 + channel(4);
}

/** The colour of each force on the map, 0xRRGGBB. */
export const FORCE_COLORS: Readonly<Record<string, number>> = Object.freeze(
  Object.fromEntries([
    ...MAJOR_FORCE_ROWS.map(row => [row[0], row[8]]),
    ...MINOR_FORCE_ROWS.map((row, index) => [row[0], createMinorForceColor(index)]),
  ]),
);

/** Returns all forces in catalog order, as a new array. */
export function listForces(): ForceDefinition[] {
  return [...FORCES];
}

/** Also returns null for cell owners that are not forces. */
export function getForceDefinition(id: string | null | undefined): ForceDefinition | null {
  return FORCE_BY_ID.get(id ?? '') ?? null;
}

export function resolveForceTradition(force: ForceDefinition): ForceTradition {
  return force.tradition;
}

export function resolveForceWeapon(force: ForceDefinition): WeaponType | undefined {
  return force.tradition === 'wudao' ? force.weaponBranch : undefined;
}

/** The name of the ruling clan; sects, merchants and escorts have none. */
export function resolveForceSurname(force: ForceDefinition): string | undefined {
  if (force.surname) return force.surname;
  if (force.type !== 'family' && force.type !== 'dynasty') return undefined;
  return CLAN_SURNAMES[fnv1a32(force.id) % CLAN_SURNAMES.length];
}

/** The short label beside a force's name. */
export function getForceClassificationLabel(force: ForceDefinition): string {
  if (isRoadside(force.type)) return FORCE_TYPE_NAMES[force.type];
  const tradition = SECT_TRADITION_NAMES[force.tradition];
  const weapon = resolveForceWeapon(force);
  return weapon ? `${tradition}·${SECT_WEAPON_BRANCH_NAMES[weapon]}` : tradition;
}
