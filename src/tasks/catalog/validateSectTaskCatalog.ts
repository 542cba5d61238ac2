/*
 * Checks a finished catalog against the series table and throws an Error at the first rule that
 * fails. The total is compared first, then the rows of each series are gathered and checked for
 * their grades and for the rule of their kind of work. Pay and prestige come last because they
 * build on that: checkPrestige compares neighbours and needs the rows in grade order. The catalog
 * itself isn't changed.
 */
import { GRADES } from '../../base/Grade';
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import {
  SECT_TASK_GRADE_NAMES,
  type SectTaskPrototype,
  type TaskCategory,
  type TaskContentType,
  type TaskItemKind,
} from './SectTaskPrototype';
import { CRAFT_SKILL_VALUES, DAN_SKILL_VALUES, RECOMMENDED_REALMS, TASK_SERIES } from './TaskSeriesTable';

/**
 * The step is the row's index in its series. checkSeries confirms the order of the grades before
 * it applies a rule, so the step can be used as an index into the arrays by grade.
 */
type Rule = (prototype: SectTaskPrototype, step: number) => boolean;

const CATALOG_SIZE = 84;

function ensure(holds: boolean, message: string): void {
  if (!holds) throw new Error(`[SectTaskCatalog] ${message}`);
}

const recommendsRealm: Rule = ({ recommendedRealm }, step) => recommendedRealm === RECOMMENDED_REALMS[step];

const deliversOne =
  (kind: TaskItemKind): Rule =>
  ({ completionMode, itemRequirement }) =>
    completionMode === 'item_delivery' && itemRequirement?.kind === kind && itemRequirement.count === 1;

const needsSkill =
  (skill: DiscipleSkill, values = CRAFT_SKILL_VALUES): Rule =>
  ({ skillRequirement }, step) =>
    skillRequirement?.skill === skill && skillRequirement.value === values[step];

const sendsOneFormationMaster: Rule = (prototype, step) =>
  prototype.completionMode === 'dispatch' &&
  prototype.memberCountMax === 1 &&
  !prototype.itemRequirement &&
  needsSkill('zhenfa')(prototype, step);

const CRAFT_RULES: Partial<Record<TaskContentType, [Rule, string]>> = {
  medicine_order: [deliversOne('pill'), '指定丹药委托必须是单颗成品直接交付。'],
  dan_residency: [needsSkill('dandao', DAN_SKILL_VALUES), '丹师驻留的有效丹道门槛不完整。'],
  weapon_order: [deliversOne('equipment'), '指定兵刃委托必须是单件武器成品直接交付。'],
  qi_residency: [needsSkill('lianqi'), '炼器师驻留的有效炼器门槛不完整。'],
  talisman_order: [deliversOne('talisman'), '指定符箓委托必须是单张符箓成品直接交付。'],
  fu_residency: [needsSkill('fulu'), '符师驻留的有效符箓门槛不完整。'],
};

function checkSeries(rows: SectTaskPrototype[], category: TaskCategory, contentType: TaskContentType): void {
  const name = category === 'wu' ? `武道${contentType}` : `${contentType} `;
  const isComplete = rows.length === GRADES.length && rows.every(({ grade }, step) => grade === GRADES[step]);
  ensure(isComplete, `${name}的六档任务不完整。`);
  // The content type decides first, whatever the category. Of the rest, zhen rows get the
  // formation rule, and general and wu rows are left with the realm rule.
  const [rule, message] =
    CRAFT_RULES[contentType] ??
    (category === 'zhen'
      ? [sendsOneFormationMaster, `${name}必须是单人阵法技艺派遣，不得伪造成品交付。`]
      : [recommendsRealm, `${name}的推荐境界与品级不匹配。`]);
  ensure(rows.every(rule), message);
}

/** Work without a fight must not pay better than martial work of the same grade. */
function checkPay(catalog: readonly SectTaskPrototype[]): void {
  // A missing martial row counts as -1, so that no pay of zero or more can pass against it.
  const martialPay = (type: string, { grade }: SectTaskPrototype) =>
    catalog.find(({ id }) => id === `wu_${type}_${grade}`)?.rewards.lingShi ?? -1;
  for (const row of catalog.filter(({ category }) => category === 'zhen')) {
    const [type, name] = row.contentType === 'formation_survey' ? ['combat', '讨伐'] : ['guard', '镇守'];
    ensure(row.rewards.lingShi <= martialPay(type, row), `${row.id}的灵石不得高于同品武道${name}。`);
  }
  // zhen_residency goes through both loops, and this stricter one decides: pay equal to the
  // guard's is refused here, while a survey may equal the combat pay.
  for (const row of catalog.filter(({ contentType }) => contentType.endsWith('_residency'))) {
    ensure(row.rewards.lingShi < martialPay('guard', row), `${row.id}的灵石必须低于同品武道镇守。`);
  }
}

function checkPrestige(rows: SectTaskPrototype[]): void {
  // slice(1) shifts the indexes by one, so rows[step] is the grade below. Step 0 compares the
  // second row with the first, such as a prestige of 10 with one of 4.
  for (const [step, { category, contentType, grade, rewards }] of rows.slice(1).entries()) {
    const [name, lowerName] = [SECT_TASK_GRADE_NAMES[grade], SECT_TASK_GRADE_NAMES[rows[step].grade]];
    const rises = rewards.prestige > rows[step].rewards.prestige;
    ensure(rises, `${category}:${contentType} 的${name}声望必须高于${lowerName}。`);
  }
}

/** Throws for the first broken rule. */
export function validateSectTaskCatalog(catalog: readonly SectTaskPrototype[]): void {
  const { length } = catalog;
  ensure(length === CATALOG_SIZE, `应包含24条通用及丹、器、武、符、阵各12条任务，当前为${length}条。`);
  const series = TASK_SERIES.map(({ category, contentType }) => {
    const rows = catalog.filter(row => row.category === category && row.contentType === contentType);
    checkSeries(rows, category, contentType);
    return rows;
  });
  checkPay(catalog);
  series.forEach(checkPrestige);
}
