/*
 * Turns a plate's or the running array's figures into the short texts that the nexus screens show.
 * The functions only read their arguments and share no state.
 */
import { roundTo } from '../../../base/rounding';
import type { GuardArrayActiveEffect } from '../../guard_array/GuardArrayRules';
import type { SectPlate } from '../../guard_array/SectPlate';

/** What the plate does at full durability. */
export function describePlate({ type, diagram }: SectPlate): string {
  switch (type) {
    case 'defense':
      return `大阵减伤${diagram.percentEffect}%`;
    case 'attack':
      return `每日阵攻${diagram.attack}`;
    case 'empower':
      return `守阵四维+${diagram.percentEffect}%`;
    case 'resonance':
      return `神通充能${diagram.resonanceChancePercent}%`;
  }
}

export function formatDurability({ durability, durabilityMax }: SectPlate): string {
  return `${durability}/${durabilityMax}`;
}

/** The running array's strengths at its current durability. */
export function describeStrengths(effect: GuardArrayActiveEffect): string {
  const { formationDefense, attack, percentEffect, resonanceChancePercent } = effect;
  const parts = [
    `阵防${roundTo(formationDefense, 1)}`,
    attack > 0 && `阵攻${roundTo(attack, 1)}`,
    percentEffect > 0 && `效果${roundTo(percentEffect, 1)}%`,
    resonanceChancePercent > 0 && `共鸣${roundTo(resonanceChancePercent, 1)}%`,
  ];
  // A strength of 0 or less left false in the list and drops out here, separator included: defence
  // 25, attack 0, effect 10 and resonance 0 give 阵防25 · 效果10%.
  return parts.filter(Boolean).join(' · ');
}
