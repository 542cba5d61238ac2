import { COMBAT_ATTRIBUTES } from '../catalogs/CombatAttribute';
import { getItemDefinition } from '../catalogs/items/ItemCatalog';
import { type FupuDefinition, getFupuDefinitionByProductId } from '../catalogs/recipes/FupuCatalog';
import type { TalismanEffect } from '../catalogs/recipes/rows/TalismanEffects';
import { getSpiritRootElements } from '../members/cultivation/SpiritRootTable';
import { type CombatPill, getCombatPill } from '../members/loadout/CombatPillTable';
import type { Combatant } from './Combatant';
import type { ConsumedCombatItem } from './task/TaskCombatResult';

/** A talisman whose effect is of the given kind. */
export type TalismanWith<Kind extends TalismanEffect['kind']> = FupuDefinition & {
  readonly effect: Extract<TalismanEffect, { kind: Kind }>;
};
export type AttackTalisman = TalismanWith<'normal_attack_ratio'>;

export interface UsedPill extends CombatPill {
  readonly name: string;
}

/** At this share of full health a fighter takes a healing pill instead of striking. */
const HEALING_PILL_HP_RATIO = 0.4;

function hasEffect<Kind extends TalismanEffect['kind']>(
  talisman: FupuDefinition,
  kind: Kind,
): talisman is TalismanWith<Kind> {
  return talisman.effect.kind === kind;
}

/** Some talismans without an attribute can be used only if the spirit root has none of the combat attributes. */
function canUseAttackTalisman(spiritRootId: string, { attribute, effect }: AttackTalisman): boolean {
  const elements = getSpiritRootElements(spiritRootId);
  if (attribute) return elements.includes(attribute);
  return !effect.fallbackRootOnly || !COMBAT_ATTRIBUTES.some(each => elements.includes(each));
}

interface FilledSlot<Content> {
  readonly slot: number;
  readonly content: Content;
}

/** Finds the first slot whose product `read` recognizes. */
function findSlot<Content>(
  slots: readonly (string | null)[] = [],
  read: (productId: string) => Content | null,
): FilledSlot<Content> | null {
  for (let slot = 0; slot < slots.length; slot++) {
    const productId = slots[slot];
    const content = productId ? read(productId) : null;
    if (content) return { slot, content };
  }
  return null;
}

function findHealingPill({ hp, maxHp, disciple }: Combatant) {
  if (hp > HEALING_PILL_HP_RATIO * maxHp) return null;
  return findSlot(disciple?.equippedPillProductIds, productId => {
    const pill = getCombatPill(productId);
    return pill?.category === 'restore_hp' ? pill : null;
  });
}

export function needsHealingPill(combatant: Combatant): boolean {
  return findHealingPill(combatant) !== null;
}

function findTalisman<Talisman extends FupuDefinition>(
  { disciple }: Combatant,
  fits: (talisman: FupuDefinition) => talisman is Talisman,
) {
  return findSlot(disciple?.equippedTalismanProductIds, productId => {
    const talisman = getFupuDefinitionByProductId(productId);
    return talisman && fits(talisman) ? talisman : null;
  });
}

function findAttackTalisman(user: Combatant) {
  return findTalisman(
    user,
    (talisman): talisman is AttackTalisman =>
      hasEffect(talisman, 'normal_attack_ratio') &&
      canUseAttackTalisman(user.disciple!.spiritRootId, talisman),
  );
}

/** The talisman that the fighter will use for its next plain blow. */
export function getNextAttackTalisman(user: Combatant): AttackTalisman | null {
  return findAttackTalisman(user)?.content ?? null;
}

/** Tracks the consumables used by both sides. They are removed from the slots of the member's own record. */
export class CombatSupplies {
  /** By item name, in the order of first use. */
  private readonly consumedItemCounts = new Map<string, number>();

  private consume(name: string): void {
    this.consumedItemCounts.set(name, (this.consumedItemCounts.get(name) ?? 0) + 1);
  }

  private takePill(user: Combatant, slot: number, pill: CombatPill): UsedPill {
    const name = getItemDefinition(pill.productId)?.name ?? pill.productId;
    user.disciple!.equippedPillProductIds[slot] = null;
    (user.usedPillNames ??= []).push(name);
    this.consume(name);
    return { ...pill, name };
  }

  private takeTalisman<Talisman extends FupuDefinition>(
    user: Combatant,
    taken: FilledSlot<Talisman> | null,
  ): Talisman | null {
    if (!taken) return null;
    const { slot, content: talisman } = taken;
    user.disciple!.equippedTalismanProductIds[slot] = null;
    (user.usedTalismanNames ??= []).push(talisman.productName);
    this.consume(talisman.productName);
    return talisman;
  }

  /** The first healing pill of a fighter who needs it. */
  takeHealingPill(user: Combatant): UsedPill | null {
    const taken = findHealingPill(user);
    return taken && this.takePill(user, taken.slot, taken.content);
  }

  /** Takes all pre-battle buff pills, in slot order. */
  takeOpeningPills(user: Combatant): UsedPill[] {
    const slots = user.disciple?.equippedPillProductIds ?? [];
    return slots.flatMap((productId, slot) => {
      const pill = getCombatPill(productId);
      return pill && pill.category !== 'restore_hp' ? [this.takePill(user, slot, pill)] : [];
    });
  }

  takeAttackTalisman(user: Combatant): AttackTalisman | null {
    return this.takeTalisman(user, findAttackTalisman(user));
  }

  takeBarrierTalisman(user: Combatant): TalismanWith<'defense_ratio_barrier'> | null {
    const fits = (talisman: FupuDefinition) => hasEffect(talisman, 'defense_ratio_barrier');
    return this.takeTalisman(user, findTalisman(user, fits));
  }

  /** Takes a talisman that matches the grade and attribute of the art the fighter is about to use. */
  takeEmpowerTalisman(user: Combatant): TalismanWith<'shentong_power_extra_percent'> | null {
    const { shentong } = user;
    const fits = (talisman: FupuDefinition): talisman is TalismanWith<'shentong_power_extra_percent'> =>
      hasEffect(talisman, 'shentong_power_extra_percent') &&
      talisman.grade === shentong?.grade &&
      talisman.attribute === shentong.rootAttribute;
    return this.takeTalisman(user, findTalisman(user, fits));
  }

  list(): ConsumedCombatItem[] {
    return [...this.consumedItemCounts].map(([itemName, quantity]) => ({ itemName, quantity }));
  }

  restore(items: readonly ConsumedCombatItem[]): void {
    for (const { itemName, quantity } of items) {
      if (itemName && Number.isFinite(quantity) && quantity > 0) {
        this.consumedItemCounts.set(itemName, Math.floor(quantity));
      }
    }
  }
}
