/*
 * Words a sacrifice buff by its kind and percent: attack with 5 gives 全体成员攻击力 +5%.
 */
import type { SacrificeEffectKind } from '../../sacrifice/SacrificeRules';

const EFFECT_NAMES: Readonly<Record<SacrificeEffectKind, string>> = {
  attack: '全体成员攻击力',
  defense: '全体成员防御力',
  movement: '全体成员移动速度',
  explore: '整体探索耗时缩短',
};

export function describeEffect(kind: SacrificeEffectKind, percent: number): string {
  return `${EFFECT_NAMES[kind]} +${percent}%`;
}
