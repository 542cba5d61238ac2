/*
 * Writes the Chinese texts for a talisman: summarizeTalisman gives a short line and
 * describeTalisman the full rules. Both take the grade's numbers from TALISMAN_VALUES and its
 * wording from WORDS, then choose a sentence by type. Attack, formation breaking and exploration
 * have longer rules, so describeTalisman hands them to helpers of their own. Some figures are part
 * of the wording and have to be kept in step with the effects by hand.
 */
import { GRADE_NAMES, GRADES, type Grade } from '../../../base/Grade';
import { COMBAT_ATTRIBUTE_NAMES, type CombatAttribute } from '../../CombatAttribute';
import { TALISMAN_VALUES, type TalismanType } from './TalismanEffects';

export const TALISMAN_TYPE_NAMES: Readonly<Record<TalismanType, string>> = Object.freeze({
  empower: '加持',
  attack: '攻伐',
  guard: '护身',
  seal: '封灵',
  formation_break: '破阵',
  speed: '神行',
  blink: '挪移',
  explore: '探灵',
});

/**
 * Wording that changes with the grade. The seal, break and explore phrases contain realms and
 * figures that also stand in TalismanEffects, such as "-50%" for a time reduction of 50, so a
 * change in the table must be repeated here.
 */
interface GradeWords {
  readonly sealShort: string;
  readonly sealLong: string;
  readonly breakShort: string;
  readonly exploreShort: string;
  readonly blinkOpening: string;
  readonly universalLight: string;
  /** The attack descriptions, in the order of the attribute names. */
  readonly strikes: string;
}

/**
 * Phrases are separated by single spaces and found by position, so none may contain a space or be
 * left out.
 */
const PLAIN_STRIKES = '化出金芒 化出烈焰 化出寒光 化出雷光 化出风刃 化出幽光 化出毒息 化出血煞 化出影锋';

const WORDS: Readonly<Record<Grade, GradeWords>> = {
  common: {
    sealShort: '凡人/炼气期',
    sealLong: '凡人或炼气期',
    breakShort: '凡级阵势10点',
    exploreShort: '耗时-50%',
    blinkOpening: '以符中灵力打开短暂通路',
    universalLight: '纯净灵光',
    strikes: '凝成金刃 化作烈焰 凝成玄冰 引落雷光 化出风刃 催发幽光 释放毒息 凝聚血煞 化出影锋',
  },
  refined: {
    sealShort: '筑基及以下',
    sealLong: '筑基期及以下境界',
    breakShort: '精/凡级10~20点',
    exploreShort: '耗时-60%',
    blinkOpening: '以符中灵力打开挪移通路',
    universalLight: '纯净灵光',
    strikes: PLAIN_STRIKES,
  },
  spirit: {
    sealShort: '金丹及以下',
    sealLong: '金丹期及以下境界',
    breakShort: '灵/精/凡级10~30点',
    exploreShort: '耗时-70%',
    blinkOpening: '激发符中空间灵纹',
    universalLight: '纯净灵光',
    strikes: PLAIN_STRIKES,
  },
  treasure: {
    sealShort: '元婴及以下',
    sealLong: '元婴期及以下境界',
    breakShort: '宝~凡级10~40点',
    exploreShort: '耗时-80%',
    blinkOpening: '借乾坤灵纹开辟挪移通路',
    universalLight: '纯净灵光',
    strikes: PLAIN_STRIKES,
  },
  dao: {
    sealShort: '渡劫及以下',
    sealLong: '渡劫期及以下境界',
    breakShort: '道~凡级10~50点',
    exploreShort: '耗时-90%、发现概率+20%',
    blinkOpening: '借虚空道纹开辟挪移通路',
    universalLight: '道元灵光',
    strikes:
      '化出太乙金光 化出离火 化出寒极玄光 引落神霄雷光 化出天风刃 ' +
      '化出冥狱寂光 化出万蛊毒息 化出血劫煞光 化出无影锋芒',
  },
  immortal: {
    sealShort: '任意境界',
    sealLong: '任意境界',
    breakShort: '仙~凡级10~60点',
    exploreShort: '立即完成、发现概率+50%',
    blinkOpening: '以仙纹贯通乾坤',
    universalLight: '仙元神光',
    strikes:
      '化出天青神芒 化出大日仙火 化出月魄寒光 引落太虚神雷 化出九天罡风 ' +
      '化出混沌寂光 化出无生毒息 化出不灭血光 化出太虚影锋',
  },
};

/** Extra clauses for three elements whose common-grade talismans lack the element's special effect. */
const COMMON_ATTACK_CLAUSES: Partial<Record<CombatAttribute, string>> = {
  poison: '；首版不附加中毒',
  blood: '；不消耗使用者生命',
  shadow: '；首版不提高闪避',
};

/**
 * Rounding removes floating-point residue: 1.1 * 100 gives 110.00000000000001, which would
 * otherwise show up in the text.
 */
function percent(ratio: number): number {
  return Math.round(ratio * 100);
}

/** The short line on an item card. */
export function summarizeTalisman(
  grade: Grade,
  type: TalismanType,
  attribute: CombatAttribute | null,
): string {
  const value = TALISMAN_VALUES[grade];
  const words = WORDS[grade];
  // Stays null for a talisman without an attribute, which leads to the universal wording below.
  const element = attribute && COMBAT_ATTRIBUTE_NAMES[attribute];
  switch (type) {
    case 'empower':
      return `施展${GRADE_NAMES[grade]}${element ? `${element}属性` : '通用'}主动神通时，威力+${value.empower}%`;
    case 'attack': {
      const strike = element ? `${element}灵根弟子注入灵力` : '灵力化光攻击';
      return `${strike}，造成普通攻击${percent(value.attackRatio)}%伤害`;
    }
    case 'guard':
      return `抵挡下一次伤害（最多自身防御${percent(value.guardRatio)}%）`;
    case 'seal':
      return `封住${words.sealShort}目标灵力${value.sealMonths}个月`;
    case 'formation_break':
      return `破阵降低${words.breakShort}`;
    case 'speed':
      return `成员速度+${value.speed}%，持续1年`;
    case 'blink':
      return `瞬间移动至${value.blinkCells}格`;
    case 'explore':
      return `探索${words.exploreShort}，必定勘破低级隐藏阵法`;
  }
}

function describeAttack(grade: Grade, attribute: CombatAttribute | null): string {
  const damage = percent(TALISMAN_VALUES[grade].attackRatio);
  const words = WORDS[grade];
  // Has no closing full stop, so that the attribute branch can still add a clause before it.
  const blow = `攻击一名目标，造成普通攻击${damage}%的伤害。攻速1.0，本次攻击为主动神通积累1次充能`;
  if (!attribute) {
    return `灵力无法与属性攻伐符共鸣的弟子，可将自身灵力注入符中，化作${words.universalLight}${blow}。`;
  }
  // Finds the phrase by the attribute's place among the keys of COMBAT_ATTRIBUTE_NAMES. Reordering
  // those keys, or adding one, means changing every strikes string as well.
  const strike = words.strikes.split(' ')[Object.keys(COMBAT_ATTRIBUTE_NAMES).indexOf(attribute)];
  // Other grades yield false and attributes without a clause yield undefined; both become an empty
  // string instead of being printed.
  const clause = (grade === 'common' && COMMON_ATTACK_CLAUSES[attribute]) || '';
  return `拥有${COMBAT_ATTRIBUTE_NAMES[attribute]}属性灵根的弟子可注入自身灵力，${strike}${blow}${clause}。`;
}

/**
 * Common talismans reach only one grade and get a sentence of their own. The others list each
 * affected grade beside its points, from the talisman's own grade down to common.
 */
function describeFormationBreak(grade: Grade): string {
  if (grade === 'common') {
    return (
      '在破阵操作中对凡级阵法使用：普通固定阵法或队伍战阵降低10点阵势，护宗大阵降低2点阵势；' +
      '阵势降至0时阵法破碎。'
    );
  }
  const reach = GRADES.indexOf(grade) + 1;
  // Reversed so that the index is the grade gap. For spirit this gives spirit, refined, common,
  // hence 10／20／30 points with a step of 10 and 2／4／6 with a step of 2.
  const affected = GRADES.slice(0, reach).reverse();
  const labels = affected.map(name => GRADE_NAMES[name][0]).join('／');
  const points = (step: number) => affected.map((_, gap) => (gap + 1) * step).join('／');
  // Undefined for the highest grade, which has no limit to mention. For dao just one grade lies
  // beyond, so "and above" is dropped; for spirit it is kept.
  const beyond = GRADES[reach];
  const limit =
    beyond && `；不能作用于${GRADE_NAMES[beyond]}${reach < GRADES.length - 1 ? '及以上' : ''}阵法`;
  return (
    `在破阵操作中使用：对${labels}级普通固定阵法或队伍战阵分别降低${points(10)}点阵势，` +
    `对${labels}级护宗大阵分别降低${points(2)}点阵势${limit ?? ''}。`
  );
}

function describeExploration(grade: Grade): string {
  const { exploreAtOnce, exploreTimeReduction, hiddenLocationPoints } = TALISMAN_VALUES[grade];
  const gain = exploreAtOnce ? '立即完成' : `耗时减少${exploreTimeReduction}%`;
  // The ending decides how the next piece joins on: the clause about hidden places closes the
  // sentence, while the bare comma lets the rounding rule or the next clause follow.
  const discovery = hiddenLocationPoints
    ? `，并使本次探索发现隐藏地点的概率增加${hiddenLocationPoints}个百分点。`
    : '，';
  return [
    `开始探索1个未知地段时消耗，使本次探索${gain}${discovery}`,
    exploreAtOnce ? '' : '最终耗时向上取整且最低1个月。',
    '探索期间必定勘破低于本符品级的隐藏阵法，并有50%概率勘破同级隐藏阵法',
    exploreAtOnce ? '。' : '，无法勘破更高品级隐藏阵法。',
    '一次探索最多使用1张。',
  ].join('');
}

/** The full text, with the conditions under which the talisman works. */
export function describeTalisman(
  grade: Grade,
  type: TalismanType,
  attribute: CombatAttribute | null,
): string {
  const value = TALISMAN_VALUES[grade];
  const words = WORDS[grade];
  switch (type) {
    case 'empower': {
      const art = attribute ? `${COMBAT_ATTRIBUTE_NAMES[attribute]}属性主动神通` : '通用主动神通';
      return `施展${GRADE_NAMES[grade]}${art}时同时消耗，使本次神通威力额外增幅${value.empower}%。`;
    }
    case 'attack':
      return describeAttack(grade, attribute);
    case 'guard':
      return (
        '佩戴并开启后，受到攻击时自动注入自身灵力并消耗此符，抵挡下一次伤害，' +
        `最多抵挡相当于自身防御力${percent(value.guardRatio)}%的伤害。`
      );
    case 'seal':
      return (
        '战斗结束并成功俘虏目标，或目标已被控制、失去反抗能力、事件明确允许时使用。' +
        `封住一名${words.sealLong}目标的灵力${value.sealMonths}个月，使其无法施展主动神通或使用灵力逃脱。` +
        '不能在战斗中对仍能反抗的目标使用。'
      );
    case 'formation_break':
      return describeFormationBreak(grade);
    case 'speed':
      return `使用后，使一名成员的速度提高${value.speed}%，持续1年。此效果不提高攻速。`;
    case 'blink':
      return (
        `${words.blinkOpening}，使使用者瞬间移动至${value.blinkCells}格范围内的已探索地块。` +
        '可在正常赶路、探索途中、战斗或危险事件中使用；路径与落点必须可通行，且不能被阵法或禁制封锁。' +
        '战斗中使用时撤离当前战斗。'
      );
    case 'explore':
      return describeExploration(grade);
  }
}
