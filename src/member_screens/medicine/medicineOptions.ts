/*
 * Gathers the pills of four services into one list of options and decides which of them a member
 * can take. The kind of an option tells which definition it carries, and the block reason is asked
 * of the service for that kind. Lists and confirmation sheets share that check, so a pill is
 * offered by the same rule by which it is later confirmed.
 */
import { getItemDefinition, type ItemDefinition } from '../../catalogs/items/ItemCatalog';
import {
  CULTIVATION_SPEED_PILLS,
  type CultivationPillDefinition,
} from '../../growth/pills/CultivationPillRules';
import { CultivationPillService } from '../../growth/pills/CultivationPillService';
import { ENLIGHTENMENT_PILL_ID, EnlightenmentPillService } from '../../growth/pills/EnlightenmentPillService';
import type { MemberPillDefinition } from '../../growth/pills/MemberPillCatalog';
import { MemberPillService } from '../../growth/pills/MemberPillService';
import { type RevivePillDefinition, RevivePillService } from '../../growth/pills/RevivePillService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';

/** A pill that the player can give to a member. */
export type MemberMedicineOption = { readonly item: ItemDefinition; readonly detail: string } & (
  | { readonly kind: 'enlightenment' }
  | { readonly kind: 'cultivation'; readonly pill: CultivationPillDefinition }
  | { readonly kind: 'member'; readonly pill: MemberPillDefinition }
  | { readonly kind: 'revive'; readonly pill: RevivePillDefinition }
);

/**
 * Relies on an entry in the item catalogue for every pill that a service lists. Add the item first
 * when adding a pill, because callers read its id and name without checking.
 */
const itemOf = (productId: string) => getItemDefinition(productId)!;

/** Promotion pills are left out: they need a talent slot, so the talents tab offers them. */
export function getMemberMedicineOptions(): MemberMedicineOption[] {
  const memberPills = MemberPillService.listDefinitions().filter(({ effect }) => effect.kind !== 'promotion');
  // The order here is the order of the rows in the popup, since the filter below keeps it:
  // enlightenment, cultivation, the other member pills and finally revival.
  return [
    { kind: 'enlightenment', item: itemOf(ENLIGHTENMENT_PILL_ID), detail: '最高技艺 +5；提升一个小境界' },
    ...CULTIVATION_SPEED_PILLS.map(pill => ({
      kind: 'cultivation' as const,
      pill,
      item: itemOf(pill.productId),
      detail: `修炼速度 +${pill.speedBonus}%；持续 ${pill.durationMonths} 月`,
    })),
    ...memberPills.map(pill => ({
      kind: 'member' as const,
      pill,
      item: itemOf(pill.productId),
      detail: pill.summary,
    })),
    ...RevivePillService.listDefinitions().map(pill => ({
      kind: 'revive' as const,
      pill,
      item: itemOf(pill.productId),
      detail: pill.summary,
    })),
  ];
}

/** The services also refuse a pill that is out of stock, and one meant only for the living or for the fallen. */
export function getMedicineBlockReason(member: DiscipleRecord, option: MemberMedicineOption): string | null {
  // Has no default, so under strict checks the compiler reports a new kind that lacks a case. The
  // kind also narrows the option, which gives each service its own type of pill.
  switch (option.kind) {
    case 'enlightenment':
      return EnlightenmentPillService.getUseBlockReason(member);
    case 'cultivation':
      return CultivationPillService.getUseBlockReason(member, option.pill);
    case 'member':
      return MemberPillService.getUseBlockReason(member, option.pill);
    case 'revive':
      return RevivePillService.getUseBlockReason(member, option.pill);
  }
}

/**
 * Worked out anew on each call, so a list opened after a pill was used reflects the present stock
 * and state. Exactly null counts as allowed.
 */
export function getAvailableMemberMedicineOptions(member: DiscipleRecord): MemberMedicineOption[] {
  return getMemberMedicineOptions().filter(option => getMedicineBlockReason(member, option) === null);
}
