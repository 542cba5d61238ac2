import type { StartSetupRecord } from '../../../core/save/StartSetupData';

export type RulerGender = StartSetupRecord['rulerGender'];
type Draw = () => number;

const words = (list: string): readonly string[] => Object.freeze(list.split(' '));

// Names are drawn by position, so the order of the lists must never change.
export const RULER_SURNAMES = words(
  '沈 陆 顾 云 林 谢 纪 楚 温 萧 叶 许 苏 白 洛 裴 秦 江 柳 宁 方 霍 颜 祁',
);
export const RULER_MALE_GIVEN_NAMES = words(
  '无尘 清玄 问舟 照夜 归云 明夷 长庚 扶光 知微 怀瑾 孤鸿 临渊 拾遗 既白 度厄 忘机 观止 行舟 修远 景行 承岳 玄策 云舟 凌霄 关山 长风',
);
export const RULER_FEMALE_GIVEN_NAMES = words(
  '婉清 语嫣 瑶华 芷兰 玉瑶 兰若 静姝 芳菲 柔嘉 琼华 凝香 绛雪 碧瑶 清婉 佩兰 采薇 嫣然 紫萱 蕙心 疏影 望舒 栖霞 映雪 惊鸿',
);
export const SECT_NAME_STEMS = words(
  '玄云 青岚 太微 归墟 明霄 天衡 扶摇 灵岳 星阙 清虚 问剑 丹霞 苍梧 紫霄 寒江 赤霞 听雨 卧龙 白云 断岳 沧海 碧落 神霄 藏锋',
);
export const SECT_NAME_SUFFIXES = words('宗 门 山 宫 观 谷 院 阁 楼 府');

/** Also the longest name that a field takes. */
export const MAX_NAME_LENGTH = 5;
export const DEFAULT_RULER_NAME = '沈无尘';

const MAX_REDRAWS = 8;

export function pickRandomText(list: readonly string[], draw: Draw): string {
  return list[Math.min(list.length - 1, Math.floor(draw() * list.length))]!;
}

export function createRandomRulerName(draw: Draw, gender: RulerGender): string {
  const surname = pickRandomText(RULER_SURNAMES, draw);
  return (
    surname + pickRandomText(gender === 'female' ? RULER_FEMALE_GIVEN_NAMES : RULER_MALE_GIVEN_NAMES, draw)
  );
}

export function createRandomSectName(draw: Draw): string {
  const stem = pickRandomText(SECT_NAME_STEMS, draw);
  return stem + pickRandomText(SECT_NAME_SUFFIXES, draw);
}

/** Draws a name that differs from the current one, giving up after a few tries. */
export function drawOtherName(current: string, create: () => string): string {
  let name = create();
  for (let redraws = 0; name === current && redraws < MAX_REDRAWS; redraws++) name = create();
  return name;
}

export function isValidName(name: string): boolean {
  return name.length >= 1 && name.length <= MAX_NAME_LENGTH;
}
