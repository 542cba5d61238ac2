import type { DiscipleGender } from '../DiscipleTypes';

/** Seeds index into these lists, so their order must never change. */
export const DISCIPLE_SURNAMES = list(`
沈 陆 谢 顾 苏 宁 韩 林 叶 楚 秦 萧 方 白 云 柳 江 周 吴 郑 王 赵 陈 许 孟
洛 祁 温 霍 裴 程 魏 罗 唐 宋 袁 崔 石 黎 杜 欧阳 上官 司徒 慕容 诸葛 南宫 东方 令狐 夏侯 司马
`);
export const DISCIPLE_MALE_GIVEN_NAMES = list(`
青衡 惊雷 云舟 无缺 长风 明轩 寒山 孤鸿 问渠 观止 灵均 苍梧 忘机 含光 逐流 关山 渡尘 弈秋 凌霄 承岳
景行 弘毅 峻熙 远川 修远 玄策 怀瑾 子谦 子墨 伯远 仲衡 君尧 彦霆 闻川 昭烈 擎苍 弘文 景铄 重岳 霄汉
云铮 曜武 骁然 怀远 砺锋 观澜 玄戈 宗翰 承乾 天佑 北辰 维岳 致远 君临 少游 逍遥 临渊 修齐 昭明 怀山
`);
export const DISCIPLE_FEMALE_GIVEN_NAMES = list(`
婉清 语嫣 瑶华 芷兰 玉瑶 绮罗 妍姿 姝色 兰若 婵娟 婉兮 静姝 芳菲 柔嘉 娴雅 丽华 淑慎 妙音 慧妍 琼华
媚娘 凝香 绛雪 碧瑶 素娥 琴娘 慧娘 昭容 芳苓 清婉 灵妃 婉容 绮云 璎珞 佩兰 含蕊 晓妆 秋娘 玉英 瑶琴
若萱 芙蓉 兰芝 香雪 芸娘 婉柔 绣娘 采薇 嫣然 娇蕊 琉璃 紫萱 瑶姬 兰馨 雪娥 玉娘 绮梦 蕙心 柳絮 云鬓
`);

const COMPOUND_SURNAMES = DISCIPLE_SURNAMES.filter(surname => surname.length > 1);

function list(words: string): readonly string[] {
  return Object.freeze(words.trim().split(/\s+/));
}

/** For names that the player enters, counted in characters. */
export const MAX_NAME_LENGTH = 4;

/** The form in which names are stored and compared. */
export function normalizeName(name: string | null | undefined): string {
  return (name ?? '').trim().normalize('NFC');
}

export function getDiscipleSurname(name: string): string {
  const trimmed = name.trim();
  const compound = COMPOUND_SURNAMES.find(surname => trimmed.startsWith(surname));
  return compound ?? ([...trimmed][0] || DISCIPLE_SURNAMES[0]);
}

/** The names in use. A `Set<string>` satisfies this interface. */
export interface NameReservation {
  has(name: string): boolean;
  add(name: string): unknown;
}

/** After this many steps of any stride, the indexes into lists of 50 and of 60 both repeat. */
const STRIDE_PERIOD = 300;

const at = (names: readonly string[], position: number) => names[position % names.length];

/**
 * Draws an unused name. The search steps on from the drawn position, so a taken name never affects other draws. When
 * all names of a surname are in use, a duplicate is returned.
 */
export function drawDiscipleName(
  random: () => number,
  gender: DiscipleGender,
  reserved: NameReservation | undefined,
  surname?: string,
): string {
  const surnames = surname === undefined ? DISCIPLE_SURNAMES : [surname];
  const firstSurname = surname === undefined ? Math.floor(random() * surnames.length) : 0;
  const givenNames = gender === 'male' ? DISCIPLE_MALE_GIVEN_NAMES : DISCIPLE_FEMALE_GIVEN_NAMES;
  const firstGiven = Math.floor(random() * givenNames.length);

  const plainName = (step: number) =>
    at(surnames, firstSurname + 17 * step) + at(givenNames, firstGiven + 13 * step);
  const mixedName = (step: number) =>
    at(surnames, firstSurname + 19 * step) +
    at(givenNames, firstGiven + 7 * step)[0] +
    at(givenNames, firstGiven + 23 * step + 1)[1];

  for (const nameAt of [plainName, mixedName]) {
    for (let step = 0; step < STRIDE_PERIOD; step++) {
      const name = nameAt(step);
      if (reserved?.has(name)) continue;
      reserved?.add(name);
      return name;
    }
  }
  return plainName(0);
}
