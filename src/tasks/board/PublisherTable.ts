/*
 * Holds the lookup tables for the people who issue commissions, with no logic of its own. A
 * force's speaker is found by force type and then grade, so a family's dao commission gives
 * family_heir and 少主. A settlement's head is found by one character, as 村 gives 村正; other
 * characters give undefined, which callers must handle.
 */
import type { Grade } from '../../base/Grade';
import type { ForceType } from '../../world/forces/ForceCatalog';

/**
 * The id comes first. Titles are not unique, as 少主 serves both family and merchant, so only the id
 * tells such posts apart.
 */
type PublisherPost = readonly [positionId: string, title: string];

/** Who speaks for a force in a commission of each grade. */
export const PUBLISHER_POSTS: Readonly<Record<ForceType, Readonly<Record<Grade, PublisherPost>>>> = {
  sect: {
    common: ['sect_steward', '执事'],
    refined: ['true_disciple', '真传弟子'],
    spirit: ['elder', '长老'],
    treasure: ['peak_master', '峰主'],
    dao: ['sect_heir', '圣子'],
    immortal: ['sect_master', '宗主'],
  },
  dynasty: {
    common: ['dynasty_official', '官吏'],
    refined: ['dynasty_governor', '州主'],
    spirit: ['dynasty_retainer', '供奉'],
    treasure: ['dynasty_king', '亲王'],
    dao: ['dynasty_prince', '皇子'],
    immortal: ['dynasty_emperor', '皇帝'],
  },
  family: {
    common: ['family_steward', '总管'],
    refined: ['family_direct_line', '嫡系子弟'],
    spirit: ['family_house_master', '房主'],
    treasure: ['family_elder', '族老'],
    dao: ['family_heir', '少主'],
    immortal: ['family_head', '家主'],
  },
  merchant: {
    common: ['merchant_steward', '管事'],
    refined: ['merchant_core', '掌柜'],
    spirit: ['merchant_manager', '大掌柜'],
    treasure: ['merchant_elder', '元老'],
    dao: ['merchant_heir', '少主'],
    immortal: ['merchant_head', '会长'],
  },
  escort: {
    common: ['escort_steward', '账房'],
    refined: ['escort_core', '趟子手'],
    spirit: ['escort_manager', '镖师'],
    treasure: ['escort_elder', '镖头'],
    dao: ['escort_heir', '少当家'],
    immortal: ['escort_head', '总镖头'],
  },
};

/** The head of a settlement, by the last character of its name. */
export const SETTLEMENT_TITLES: Readonly<Partial<Record<string, string>>> = {
  村: '村正',
  庄: '庄主',
  寨: '寨主',
  屯: '屯长',
  集: '集主',
  坊: '坊主',
  埠: '埠主',
  市: '市令',
  镇: '镇长',
  乡: '乡长',
  城: '城主',
  府: '府主',
  州: '州牧',
};
