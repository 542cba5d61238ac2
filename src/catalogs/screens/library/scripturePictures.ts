/*
 * Maps a scripture to its texture paths and its attribute colour by fixed tables. The tables are
 * full records over their union types, so a new grade, weapon or attribute does not compile until
 * it has an entry. No path is checked against real textures here; the icon view deals with missing
 * ones.
 */
import type { Grade } from '../../../base/Grade';
import type { GongfaAttribute } from '../../gongfa/GongfaTypes';
import { getFormationIconPath } from '../../recipes/ZhentuCatalog';
import type { ScriptureDefinition } from '../../scriptures/ScriptureCatalog';
import type { WeaponType } from '../../WeaponType';

const FOLDER = 'textures/scripture';

const GROUND_FILES: Readonly<Record<Grade, string>> = {
  common: 'fan_bg',
  refined: 'jing_bg',
  spirit: 'ling_bg',
  treasure: 'bao_bg',
  dao: 'dao_bg',
  immortal: 'xian_bg',
};

/**
 * These are name parts shared by two kinds, each adding its own ending: a saber gives dao_shentong
 * for one and daoqipu for the other.
 */
const WEAPON_FILES: Readonly<Record<WeaponType, string>> = {
  sword: 'jian',
  saber: 'dao',
  spear: 'qiang',
  staff: 'gun',
  hammer: 'chui',
};

const GONGFA_FILES: Readonly<Record<GongfaAttribute, string>> = {
  universal: 'tong',
  metal: 'jin',
  wood: 'mu',
  water: 'shui',
  fire: 'huo',
  earth: 'tu',
  ice: 'bing',
  thunder: 'lei',
  wind: 'feng',
  dark: 'an',
  light: 'guang',
  poison: 'du',
  blood: 'xue',
  soul: 'hun',
  star: 'xing',
  sound: 'yin',
  dream: 'meng',
  shadow: 'ying',
};

/** The colours of the attribute badge and of the disc behind a technique's symbol. */
const ATTRIBUTE_COLORS: Readonly<Record<GongfaAttribute, number>> = {
  universal: 0x7f6748,
  metal: 0xc69736,
  wood: 0x4a8945,
  water: 0x3670ab,
  fire: 0xbe442a,
  earth: 0x96693b,
  ice: 0x5ca4c5,
  thunder: 0x7e5bb8,
  wind: 0x489a89,
  dark: 0x3e3849,
  light: 0xc9a656,
  poison: 0x5b8f44,
  blood: 0x992a30,
  soul: 0x6f5296,
  star: 0x405b97,
  sound: 0xac5b89,
  dream: 0x7c68ab,
  shadow: 0x4d4884,
};

export function getGradeGroundPath(grade: Grade): string {
  return `${FOLDER}/${GROUND_FILES[grade]}`;
}

export function getScriptureIconPath(scripture: ScriptureDefinition): string {
  // There is no default case, so under strict null checks a new kind is a compile error here and
  // not an undefined path.
  switch (scripture.kind) {
    case 'gongfa':
      return `${FOLDER}/${GONGFA_FILES[scripture.gongfaAttribute]}_gongfa`;
    case 'shentong':
      return `${FOLDER}/${WEAPON_FILES[scripture.weaponType]}_shentong`;
    case 'qipu':
      // No underscore stands before this ending, unlike the two above: a sword gives
      // textures/scripture/jianqipu.
      return `${FOLDER}/${WEAPON_FILES[scripture.weaponType]}qipu`;
    case 'fupu':
      return `${FOLDER}/fupu_${scripture.fupuType}`;
    case 'zhentu':
      return getFormationIconPath('zhentu', scripture.zhentuClass, scripture.zhentuType);
    case 'danfang':
      return `${FOLDER}/scripture_icon_danfang`;
  }
}

export function getAttributeColor(scripture: ScriptureDefinition): number {
  const { gongfaAttribute, shentongRootAttribute, fupuAttribute } = scripture;
  // The first attribute that is neither null nor undefined wins. An art without a root attribute
  // passes through all three and takes the universal colour.
  return ATTRIBUTE_COLORS[gongfaAttribute ?? shentongRootAttribute ?? fupuAttribute ?? 'universal'];
}
