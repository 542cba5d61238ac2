/*
 * Lists the formation diagrams of each grade, split into fixed, team and sect formations. A row is
 * found by grade, then by table, then by formation type, and gives a key, a display name and, for
 * fixed and sect formations, a string of ores. The module holds data only: nothing here splits the
 * ore strings or checks the names in them. The record types make the compiler demand a row for
 * every grade and formation type, but not the ores, because that element is optional.
 */
import type { Grade } from '../../../base/Grade';
import type { FixedFormationType, SectFormationType, TeamFormationType } from '../FormationTypes';

/** Key, formation name, and ores by descending share. A team formation uses the ores of a fixed one. */
export type ZhentuRow = readonly [key: string, formation: string, ores?: string];

/**
 * The three tables of one grade. Some type names occur in more than one of them: empower is in all
 * three, suppress in both fixed and team. A type name alone therefore doesn't identify a row; the
 * table must be known too.
 */
export interface ZhentuGradeRows {
  /**
   * Every row here names four ores, separated by single spaces, with the largest share first.
   * Their order carries meaning, so sorting them would change the recipe.
   */
  readonly fixed: Readonly<Record<FixedFormationType, ZhentuRow>>;
  /**
   * These rows stop after the name. Which fixed formation lends its ores isn't recorded here, so a
   * missing third element is normal and a reader has to handle undefined.
   */
  readonly team: Readonly<Record<TeamFormationType, ZhentuRow>>;
  /**
   * Rows carry four ores of their own, in the same form as the fixed ones.
   */
  readonly sect: Readonly<Record<SectFormationType, ZhentuRow>>;
}

/**
 * No key occurs twice in the whole table, across grades as well as tables; where two names begin
 * alike, one key is longer, as with taiyi and taiyishenfeng. Keep new keys distinct in the same
 * way. The ores follow the grade: refined rows put two ores of their own before two from the
 * common rows, spirit rows use none from below, and from treasure upwards three ores of the grade
 * are followed by one from the grade beneath, as in the treasure kill row, which ends with a
 * spirit ore.
 */
export const ZHENTU_ROWS: Readonly<Record<Grade, ZhentuGradeRows>> = {
  common: {
    fixed: {
      kill: ['luanren', '乱刃杀阵', '铁矿 铜矿 锌矿 石英矿'],
      guard: ['tiebi', '铁壁护阵', '铁矿 铅矿 锌矿 石英矿'],
      empower: ['sancai', '三才加持阵', '石英矿 铜矿 锡矿 锌矿'],
      suppress: ['zhenqi', '镇气压制阵', '铅矿 铁矿 锌矿 石英矿'],
      trap: ['fuzu', '缚足困阵', '铅矿 铁矿 铜矿 锌矿'],
      illusion: ['mizong', '迷踪幻阵', '石英矿 锡矿 铅矿 锌矿'],
      conceal: ['cangwen', '藏纹隐阵', '石英矿 铅矿 锡矿 锌矿'],
      spirit_gather: ['yinling', '引灵聚气阵', '石英矿 铜矿 锡矿 锌矿'],
    },
    team: {
      unite_strike: ['lianfeng', '连锋合击战阵'],
      defend: ['panshi', '磐石守御战阵'],
      swift: ['liuyun', '流云疾行战阵'],
      empower: ['tongqi', '同气加持战阵'],
      suppress: ['zhenling', '镇灵压制战阵'],
      siege: ['yansuo', '雁锁围困战阵'],
    },
    sect: {
      defense: ['shanhe', '山河镇宗大阵', '铁矿 铅矿 锌矿 石英矿'],
      attack: ['tiangang', '天罡诛敌大阵', '铁矿 铜矿 锌矿 石英矿'],
      empower: ['siji', '四极同元大阵', '石英矿 铜矿 锡矿 锌矿'],
      resonance: ['zhongmiao', '众妙共鸣大阵', '石英矿 锡矿 铅矿 锌矿'],
    },
  },
  refined: {
    fixed: {
      kill: ['qianfeng', '千锋绝杀阵', '金矿 丹砂矿 铜矿 铁矿'],
      guard: ['xuanjia', '玄甲护元阵', '黑曜石 银矿 铅矿 铁矿'],
      empower: ['sixiangyunling', '四象蕴灵阵', '玉石矿 金矿 铜矿 石英矿'],
      suppress: ['zhenmai', '镇脉锁元阵', '黑曜石 丹砂矿 铅矿 铁矿'],
      trap: ['bamen', '八门禁行阵', '银矿 黑曜石 铅矿 铜矿'],
      illusion: ['wuhai', '雾海迷神阵', '银矿 玉石矿 石英矿 锡矿'],
      conceal: ['wuhen', '无痕匿灵阵', '黑曜石 玉石矿 石英矿 铅矿'],
      spirit_gather: ['sixiangjuling', '四象聚灵阵', '玉石矿 银矿 石英矿 铜矿'],
    },
    team: {
      unite_strike: ['fengshi', '锋矢破军战阵'],
      defend: ['xuangui', '玄龟守御战阵'],
      swift: ['tafeng', '踏风疾行战阵'],
      empower: ['sanyuantongqi', '三元同气战阵'],
      suppress: ['zhenyueyaling', '镇岳压灵战阵'],
      siege: ['tianluo', '天罗围困战阵'],
    },
    sect: {
      defense: ['liangyi', '两仪玄甲大阵', '黑曜石 玉石矿 铅矿 铁矿'],
      attack: ['jiuyao', '九曜诛邪大阵', '金矿 丹砂矿 铁矿 锌矿'],
      empower: ['sixiangguiyuan', '四象归元大阵', '玉石矿 丹砂矿 铜矿 石英矿'],
      resonance: ['xinghe', '星河共鸣大阵', '银矿 玉石矿 石英矿 锌矿'],
    },
  },
  spirit: {
    fixed: {
      kill: ['wanjian', '万剑诛邪阵', '灵铁矿 赤铜矿 寒晶矿 炎晶矿'],
      guard: ['yaoguang', '瑶光护灵阵', '灵玉矿 灵铁矿 寒晶矿 赤铜矿'],
      empower: ['wuxingyunshen', '五行蕴神阵', '灵玉矿 炎晶矿 寒晶矿 灵铁矿'],
      suppress: ['zhenyuesuoling', '镇岳锁灵阵', '灵铁矿 寒晶矿 赤铜矿 灵玉矿'],
      trap: ['jiugong', '九宫禁行阵', '寒晶矿 灵铁矿 灵玉矿 炎晶矿'],
      illusion: ['shenhai', '蜃海迷城阵', '寒晶矿 灵玉矿 炎晶矿 赤铜矿'],
      conceal: ['qianyuan', '潜渊匿形阵', '寒晶矿 灵玉矿 灵铁矿 赤铜矿'],
      spirit_gather: ['wuxingjuling', '五行聚灵阵', '灵玉矿 寒晶矿 赤铜矿 炎晶矿'],
    },
    team: {
      unite_strike: ['qixing', '七星连珠战阵'],
      defend: ['jintang', '金汤守御战阵'],
      swift: ['zhuidian', '追电疾行战阵'],
      empower: ['wuqi', '五气朝元战阵'],
      suppress: ['suolingfuhai', '锁灵覆海战阵'],
      siege: ['shimian', '十面围困战阵'],
    },
    sect: {
      defense: ['wuyue', '五岳镇山大阵', '灵铁矿 寒晶矿 灵玉矿 炎晶矿'],
      attack: ['zixiao', '紫霄诛魔大阵', '赤铜矿 炎晶矿 灵铁矿 灵玉矿'],
      empower: ['wuxingchaoyuan', '五行朝元大阵', '灵玉矿 赤铜矿 炎晶矿 寒晶矿'],
      resonance: ['tiandi', '天地共鸣大阵', '灵玉矿 寒晶矿 灵铁矿 炎晶矿'],
    },
  },
  treasure: {
    fixed: {
      kill: ['xingyun', '星陨诛魔阵', '玄铁矿 精金矿 地髓晶 灵铁矿'],
      guard: ['chengtian', '承天载岳阵', '地髓晶 玄铁矿 秘银矿 灵铁矿'],
      empower: ['liuhexuanguang', '六合玄光阵', '精金矿 秘银矿 地髓晶 灵玉矿'],
      suppress: ['suoyuan', '锁渊镇海阵', '玄铁矿 秘银矿 地髓晶 寒晶矿'],
      trap: ['shifang', '十方禁绝阵', '玄铁矿 秘银矿 精金矿 灵铁矿'],
      illusion: ['taixu', '太虚迷境阵', '秘银矿 地髓晶 精金矿 寒晶矿'],
      conceal: ['xukong', '虚空匿迹阵', '秘银矿 玄铁矿 地髓晶 灵玉矿'],
      spirit_gather: ['liuhejuling', '六合聚灵阵', '地髓晶 秘银矿 精金矿 灵玉矿'],
    },
    team: {
      unite_strike: ['wanfeng', '万锋归一战阵'],
      defend: ['xuanwu', '玄武守御战阵'],
      swift: ['zhuri', '逐日疾行战阵'],
      empower: ['sanhua', '三花聚顶战阵'],
      suppress: ['fantian', '翻天镇灵战阵'],
      siege: ['tianwang', '天网围困战阵'],
    },
    sect: {
      defense: ['bahuangxuanbi', '八荒玄壁大阵', '玄铁矿 地髓晶 秘银矿 寒晶矿'],
      attack: ['dari', '大日焚魔大阵', '精金矿 玄铁矿 地髓晶 炎晶矿'],
      empower: ['qixinghuiyuan', '七星汇元大阵', '精金矿 地髓晶 秘银矿 灵玉矿'],
      resonance: ['wandao', '万道共鸣大阵', '秘银矿 精金矿 地髓晶 赤铜矿'],
    },
  },
  dao: {
    fixed: {
      kill: ['dutian', '都天神煞阵', '离火神砂 太乙金精 星辰砂 精金矿'],
      guard: ['qiankun', '乾坤护道阵', '坤元地魄 星辰砂 太乙金精 玄铁矿'],
      empower: ['hunyuan', '混元一气阵', '太乙金精 坤元地魄 离火神砂 地髓晶'],
      suppress: ['zhendao', '镇道锁神阵', '坤元地魄 太乙金精 离火神砂 玄铁矿'],
      trap: ['jiuqu', '九曲黄河阵', '坤元地魄 星辰砂 离火神砂 地髓晶'],
      illusion: ['dameng', '大梦千秋阵', '星辰砂 坤元地魄 太乙金精 秘银矿'],
      conceal: ['dadao', '大道无名阵', '星辰砂 太乙金精 坤元地魄 秘银矿'],
      spirit_gather: ['guixu', '归墟聚灵阵', '星辰砂 坤元地魄 离火神砂 地髓晶'],
    },
    team: {
      unite_strike: ['taiyishenfeng', '太乙神锋战阵'],
      defend: ['wanjie', '万劫不破战阵'],
      swift: ['suodi', '缩地疾行战阵'],
      empower: ['tianren', '天人合一战阵'],
      suppress: ['dadaozhenmo', '大道镇魔战阵'],
      siege: ['bahuang', '八荒锁界战阵'],
    },
    sect: {
      defense: ['taiji', '太极混元大阵', '坤元地魄 太乙金精 星辰砂 玄铁矿'],
      attack: ['taiyi', '太一诛神大阵', '太乙金精 离火神砂 星辰砂 精金矿'],
      empower: ['wandaochaozong', '万道朝宗大阵', '太乙金精 星辰砂 坤元地魄 地髓晶'],
      resonance: ['zhutian', '诸天共鸣大阵', '星辰砂 太乙金精 离火神砂 秘银矿'],
    },
  },
  immortal: {
    fixed: {
      kill: ['zhuxian', '诛仙剑阵', '天青神晶 混沌元石 太素仙晶 离火神砂'],
      guard: ['taichu', '太初护界阵', '混沌元石 太素仙晶 天青神晶 坤元地魄'],
      empower: ['ziqi', '紫气东来阵', '太素仙晶 天青神晶 月魄寒玉 太乙金精'],
      suppress: ['juedi', '绝地天通阵', '混沌元石 月魄寒玉 太素仙晶 坤元地魄'],
      trap: ['jiuxiao', '九霄锁仙阵', '天青神晶 月魄寒玉 混沌元石 星辰砂'],
      illusion: ['jinghua', '镜花水月阵', '月魄寒玉 太素仙晶 天青神晶 星辰砂'],
      conceal: ['tianwai', '天外匿形阵', '太素仙晶 混沌元石 月魄寒玉 星辰砂'],
      spirit_gather: ['tianyuan', '天元聚灵阵', '太素仙晶 月魄寒玉 天青神晶 坤元地魄'],
    },
    team: {
      unite_strike: ['xianxianshenfeng', '陷仙神锋战阵'],
      defend: ['xuanhuang', '玄黄不灭战阵'],
      swift: ['zhichi', '咫尺天涯战阵'],
      empower: ['daluo', '大罗仙光战阵'],
      suppress: ['juexian', '绝仙镇灵战阵'],
      siege: ['zhoutian', '周天锁神战阵'],
    },
    sect: {
      defense: ['xianting', '仙庭玉阙大阵', '混沌元石 月魄寒玉 天青神晶 坤元地魄'],
      attack: ['yehuo', '业火红莲大阵', '混沌元石 天青神晶 太素仙晶 离火神砂'],
      empower: ['wanxian', '万仙来朝大阵', '太素仙晶 天青神晶 混沌元石 太乙金精'],
      resonance: ['hongmeng', '鸿蒙共鸣大阵', '混沌元石 太素仙晶 月魄寒玉 星辰砂'],
    },
  },
};
