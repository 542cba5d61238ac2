/*
 * Builds the titled blocks of a member's attributes: combat, cultivation, skills and spirit root.
 * The exported functions share one signature of slot, screen and member, so a caller can keep them
 * in a list and run them in order. Figures come from the entry getters, and `statGrid` draws them
 * as bars. Nothing is stored between calls, so a change in the member shows at the next rebuild.
 */
import type { GameNode } from '../../../engine';
import {
  getSpiritRootById,
  SPIRIT_ROOT_GRADE_NAMES,
  type SpiritRootDefinition,
} from '../../../members/cultivation/SpiritRootTable';
import { computeAptitudeScore, getAptitudeLabel } from '../../../members/DiscipleLabels';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getEffectiveSpiritRootScore } from '../../../members/stats/DiscipleEffectiveStats';
import { gradeColor, grow, type Item, palette, row, section, text } from '../../../ui';
import type { MemberScreen } from '../../MemberScreen';
import { gongfaRow } from '../gongfa/gongfaRow';
import {
  getCombatStatEntries,
  getCultivationStatEntries,
  getSkillStatEntries,
  getSpiritRootTraitEntries,
} from './statEntries';
import { statGrid } from './statGrid';

/**
 * The title is also part of the node's name, so rewording it renames the node.
 */
function attributeSection(parent: GameNode, title: string, items: readonly Item[]): void {
  section(parent, title, { name: `Section_${title}`, gap: 16 }, items);
}

function rootAndAptitude(parent: GameNode, member: DiscipleRecord, root: SpiritRootDefinition): void {
  const { boneRoot, insight, fortune } = member;
  // The spirit root counts with its effective score, while the other three are the member's own
  // fields.
  const aptitude = computeAptitudeScore(getEffectiveSpiritRootScore(member), boneRoot, insight, fortune);
  const rootText = `灵根：${root.name} / ${SPIRIT_ROOT_GRADE_NAMES[root.grade]}`;
  row(parent, { gap: 16, padding: { x: 6 } }, [
    grow(slot => text(slot, rootText, { name: 'Root', style: 'detail' })),
    slot => text(slot, `资质评价：${getAptitudeLabel(aptitude)}`, { name: 'Aptitude', style: 'detail' }),
  ]);
}

export function combatSection(parent: GameNode, _screen: MemberScreen, member: DiscipleRecord): void {
  attributeSection(parent, '战斗属性', [slot => statGrid(slot, getCombatStatEntries(member), palette.ember)]);
}

export function cultivationSection(parent: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  // Without a known root the first item is falsy and drops out, while the technique row and the
  // grid still appear.
  const root = getSpiritRootById(member.spiritRootId);
  attributeSection(parent, '修行根基', [
    root && (slot => rootAndAptitude(slot, member, root)),
    slot => gongfaRow(slot, screen, member),
    slot => statGrid(slot, getCultivationStatEntries(member), palette.jade),
  ]);
}

export function skillsSection(parent: GameNode, _screen: MemberScreen, member: DiscipleRecord): void {
  attributeSection(parent, '技艺倾向', [slot => statGrid(slot, getSkillStatEntries(member), palette.gold)]);
}

/**
 * The lookup serves as a presence test here: the entries find the traits through the member, and a
 * centred notice replaces the grid when there is no root.
 */
export function spiritRootSection(parent: GameNode, _screen: MemberScreen, member: DiscipleRecord): void {
  attributeSection(parent, '灵根特性', [
    getSpiritRootById(member.spiritRootId)
      ? slot => statGrid(slot, getSpiritRootTraitEntries(member), gradeColor('spirit'))
      : slot => text(slot, '暂无灵根数据', { align: 'center', color: palette.inkSoft }),
  ]);
}
