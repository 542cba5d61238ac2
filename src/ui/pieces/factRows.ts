import type { Color, GameNode } from '../../engine';
import { formatNumber } from '../format';
import { column, grow, row } from '../layout/stack';
import { costColor, palette } from '../palette';
import { text } from '../text';
import { picture } from './picture';
import { progressBar } from './progressBar';
import { wash } from './tag';

export const LING_SHI_ICON = 'textures/common/icons/lingshi';
export const LING_SHI_COST_NAME = '灵石（库存 / 所需）';
export const PRESTIGE_ICON = 'textures/common/icons/shengwang';

const ROW_HEIGHT = 58;
const ICON_SIZE = 44;

export interface Fact {
  readonly name: string;
  readonly value: string;
  /** What the value will become, shown after an arrow. */
  readonly next?: string;
  /** The colour of the value. */
  readonly color?: Color;
  /** The path of a picture in front of the name. */
  readonly icon?: string;
}

/** A name on the left and its value on the right. */
export function factRow(parent: GameNode, fact: Fact, isShaded = false): GameNode {
  const { name, value, next, icon } = fact;
  const color = fact.color ?? (next === undefined || next === value ? palette.ink : palette.jade);
  const background = isShaded ? wash(palette.gold) : undefined;
  return row(parent, { name: 'FactRow', height: ROW_HEIGHT, padding: { x: 20 }, gap: 12, background }, [
    icon !== undefined && (slot => picture(slot, icon, { width: ICON_SIZE, height: ICON_SIZE })),
    grow(slot => text(slot, name)),
    slot => text(slot, next === undefined ? value : `${value}  →  ${next}`, { style: 'label', color }),
  ]);
}

/** Fact rows with every other one shaded. */
export function factTable(parent: GameNode, facts: readonly Fact[]): GameNode {
  return column(
    parent,
    { name: 'FactTable' },
    facts.map((fact, index) => slot => factRow(slot, fact, index % 2 === 0)),
  );
}

export interface Cost {
  readonly stock: number;
  readonly needed: number;
  /** Name and icon default to those of spirit stones; give both for a material. */
  readonly name?: string;
  readonly icon?: string;
}

/** "stock / needed", in red while the stock is short. */
export function costRow(parent: GameNode, { stock, needed, name, icon }: Cost): GameNode {
  return factRow(parent, {
    name: name ?? LING_SHI_COST_NAME,
    icon: icon ?? (name === undefined ? LING_SHI_ICON : undefined),
    value: `${formatNumber(stock)} / ${formatNumber(needed)}`,
    color: costColor(stock >= needed),
  });
}

export interface Requirement {
  readonly name: string;
  readonly current: number;
  readonly required: number;
  /** Defaults to `formatNumber`. */
  readonly format?: (value: number) => string;
}

/** "name current / required" over a bar, with a tick once the requirement is met. */
export function requirementRow(parent: GameNode, requirement: Requirement): GameNode {
  const { name, current, required, format = formatNumber } = requirement;
  const isMet = current >= required;
  const color = isMet ? palette.jade : palette.ink;
  return column(parent, { name: 'RequirementRow', gap: 8 }, [
    slot =>
      row(slot, {}, [
        grow(slot => text(slot, `${name} ${format(current)} / ${format(required)}`, { color })),
        isMet && (slot => text(slot, '✓', { style: 'label', color })),
      ]),
    slot => progressBar(slot, isMet ? 1 : current / required, { color: isMet ? palette.jade : palette.gold }),
  ]);
}
