/*
 * Checks the wording of scripture texts, mostly on entries of the real catalog. It covers number
 * formatting, subtitles with their badge characters, times, and the information lines. Many
 * expected figures come from catalog data, so changing an entry's values can fail these cases just
 * as a change of wording can.
 */
import { expect, it } from 'vitest';
import {
  getScriptureDefinition,
  listScriptureCatalog,
  type ScriptureOfKind,
} from '../../scriptures/ScriptureCatalog';
import {
  attributeCharacter,
  formatChineseInteger,
  informAboutGongfa,
  informAboutShentong,
  introduceScripture,
  subtitleText,
} from './scriptureTexts';

it('writes small numbers in Chinese and large ones in digits', () => {
  // Covers clamping below zero, cutting of fractions, ten without a leading 一, and the change to
  // digits at 100.
  const numbers = [-3, 0, 2.9, 10, 12, 13, 20, 21, 99, 100];
  expect(numbers.map(formatChineseInteger)).toEqual([
    '零',
    '零',
    '二',
    '十',
    '十二',
    '十三',
    '二十',
    '二十一',
    '九十九',
    '100',
  ]);
});

// The last two rows differ on purpose: an empower talisman without an attribute says 通用, a speed
// talisman does not, and both still have the badge 通.
it.each([
  ['gongfa_fan_universal', '功法·通系·任意灵根', '通'],
  ['shentong_common_sword_metal', '神通·剑法·金属性专属·武道≥60', '金'],
  ['shentong_common_sword_universal_01', '神通·剑法·通用·武道≥60', '通'],
  ['weapon_qipu_refined_sword_offense', '器谱·剑·炼器≥100', null],
  ['fupu_common_attack_fire', '符谱·火属性·攻伐·符箓≥60', '火'],
  ['fupu_common_empower_universal', '符谱·通用·加持·符箓≥60', '通'],
  ['fupu_common_speed', '符谱·神行·符箓≥60', '通'],
])('tells in one line what %s is and asks', (id, subtitle, attribute) => {
  const scripture = getScriptureDefinition(id)!;
  expect([subtitleText(scripture), attributeCharacter(scripture)]).toEqual([subtitle, attribute]);
});

it('tells how long each scripture takes to learn or to carry out', () => {
  const times = new Map<string, Set<string>>();
  for (const scripture of listScriptureCatalog()) {
    const known = times.get(scripture.kind) ?? new Set();
    // The time is the last line of the introduction. A Set keeps insertion order, so the lists
    // below give the distinct times as the catalog first shows them.
    times.set(scripture.kind, known.add(introduceScripture(scripture).at(-1)!.text));
  }
  expect([...times.get('gongfa')!].map(text => text.replace('最长转修：', ''))).toEqual([
    '三个月',
    '一年',
    '三年',
    '五年',
    '十年',
    '十五年',
  ]);
  // Twelve months stay months here, unlike the 一年 of a gongfa, and larger numbers are written in
  // digits.
  expect([...times.get('qipu')!].map(text => text.replace('炼制耗时：', ''))).toEqual([
    '三个月',
    '五个月',
    '八个月',
    '十二个月',
    '18个月',
    '24个月',
  ]);
  expect([...times.get('zhentu')!]).toEqual(
    expect.arrayContaining(['布阵耗时：二个月', '布阵耗时：四个月', '布阵耗时：40个月']),
  );
});

it('informs about techniques and arts', () => {
  const catalog = listScriptureCatalog();
  // The checks below rely on catalog order: the first gongfa is universal and the second is of
  // metal.
  const gongfa = catalog.filter(({ kind }) => kind === 'gongfa') as ScriptureOfKind<'gongfa'>[];
  expect(informAboutGongfa(gongfa[0]!)).toContain('学习要求：任意灵根');
  expect(informAboutGongfa(gongfa[0]!).join()).not.toContain('基础技艺');
  const metal = informAboutGongfa(gongfa[1]!);
  expect(metal.slice(0, 5)).toEqual([
    '学习要求：灵根含金属性',
    '境界要求：不高于金丹大圆满',
    '功法属性：金系',
    '主修方向：攻伐',
    '最高境界：金丹大圆满',
  ]);
  expect(metal.slice(5)).toEqual([
    '最高境界属性：',
    '生命+9',
    '攻击+12',
    '防御+6',
    '速度+3',
    '武道+10%基础技艺',
  ]);
  // An art with a root attribute has two damage lines, one for a matching attribute and one for
  // the rest.
  const art = getScriptureDefinition('shentong_refined_saber_fire') as ScriptureOfKind<'shentong'>;
  expect(informAboutShentong(art)).toEqual(
    expect.arrayContaining([
      '施展要求：装备刀',
      '同属性伤害：普通攻击140%',
      '非同属性伤害：普通攻击124%',
      '充能阈值：5',
    ]),
  );
});
