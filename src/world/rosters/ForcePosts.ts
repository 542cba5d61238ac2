import { DISCIPLE_IDENTITY_NAMES, type DiscipleIdentity } from '../../members/DiscipleTypes';
import type { ForceDefinition, ForceType } from '../forces/ForceCatalog';

/** The category of a post. Determines the number of holders and how likely they are to follow the force's craft. */
export type ForcePostCategory = 'head' | 'high' | 'manager' | 'core' | 'outer' | 'base';

export interface ForceRosterPositionRole {
  readonly positionId: string;
  /** The rank of the post's holder. */
  readonly identity: DiscipleIdentity;
  /** The force level from which the post must be filled. */
  readonly requiredFromLevel: number;
}

/** The nine posts that every force has, from the ancestor down to the servants. */
export const FORCE_POST_SLOTS: readonly (readonly [ForcePostCategory, requiredFromLevel: number])[] =
  Object.freeze([
    ['head', 7],
    ['head', 1],
    ['high', 3],
    ['high', 1],
    ['manager', 1],
    ['core', 1],
    ['manager', 3],
    ['outer', 1],
    ['base', 1],
  ]);

/** A post's id is its holder's rank, except for two sect posts. */
const POST_IDS: Readonly<Record<ForceType, readonly string[]>> = {
  sect: [
    'supreme_elder',
    'sect_master',
    'sect_heir',
    'peak_master',
    'elder',
    'true_disciple',
    'sect_steward',
    'inner_disciple',
    'outer_disciple',
  ],
  family: [
    'family_patriarch',
    'family_head',
    'family_heir',
    'family_elder',
    'family_house_master',
    'family_direct_line',
    'family_steward',
    'family_collateral',
    'family_servant',
  ],
  dynasty: [
    'dynasty_taishang',
    'dynasty_emperor',
    'dynasty_prince',
    'dynasty_king',
    'dynasty_retainer',
    'dynasty_governor',
    'dynasty_official',
    'dynasty_soldier',
    'dynasty_servant',
  ],
  merchant: [
    'merchant_taishang',
    'merchant_head',
    'merchant_heir',
    'merchant_elder',
    'merchant_manager',
    'merchant_core',
    'merchant_steward',
    'merchant_outer',
    'merchant_base',
  ],
  escort: [
    'escort_taishang',
    'escort_head',
    'escort_heir',
    'escort_elder',
    'escort_manager',
    'escort_core',
    'escort_steward',
    'escort_outer',
    'escort_base',
  ],
};
const RANK_BY_SECT_POST: Readonly<Partial<Record<string, DiscipleIdentity>>> = {
  sect_heir: 'true_disciple',
  sect_steward: 'inner_disciple',
};

const ROLES_BY_TYPE: ReadonlyMap<string, readonly ForceRosterPositionRole[]> = new Map(
  Object.entries(POST_IDS).map(([type, ids]) => [
    type,
    Object.freeze(
      ids.map((positionId, slot) =>
        Object.freeze({
          positionId,
          identity: RANK_BY_SECT_POST[positionId] ?? (positionId as DiscipleIdentity),
          requiredFromLevel: FORCE_POST_SLOTS[slot][1],
        }),
      ),
    ),
  ]),
);

/** Top post first. Empty for an unknown type. */
export function getForceRosterPositionRoles(type: string): readonly ForceRosterPositionRole[] {
  return ROLES_BY_TYPE.get(type) ?? [];
}

export function isForceRosterPositionRequired(
  force: Pick<ForceDefinition, 'type' | 'level'>,
  positionId: string,
): boolean {
  const role = getForceRosterPositionRoles(force.type).find(post => post.positionId === positionId);
  return role !== undefined && force.level >= role.requiredFromLevel;
}

/** The posts that aren't named after their holder's rank. */
const POST_NAMES: Readonly<Partial<Record<string, string>>> = { sect_heir: '圣子', sect_steward: '执事' };

export function getPostName(positionId: string | null, identity: DiscipleIdentity): string {
  return POST_NAMES[positionId ?? ''] ?? DISCIPLE_IDENTITY_NAMES[identity];
}
