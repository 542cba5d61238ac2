import type { Grade } from '../../base/Grade';
import type { CombatAttribute } from '../CombatAttribute';
import type { WeaponType } from '../WeaponType';

/** The first half of a description above the common grade, by root attribute. */
export const SHENTONG_ATTRIBUTE_PHRASES: Readonly<
  Record<Exclude<Grade, 'common'>, Readonly<Record<CombatAttribute, string>>>
> = {
  refined: {
    metal: '炼过九回的金气由肺入腕',
    fire: '丹田里的离火被一口长气吹旺',
    ice: '指尖寒意结成细碎冰晶',
    thunder: '掌心攥住的一记闷雷松开',
    wind: '袖底清风收作一束',
    dark: '眼底暮色聚成一缕幽光',
    poison: '藏在指甲里的青毒慢慢化开',
    blood: '心头热血逼出半滴',
    shadow: '脚下的影子被提到手中',
  },
  spirit: {
    metal: '白虎低啸，满地金气应声而起',
    fire: '红莲自足下次第开放，火意盈袖',
    ice: '玄霜爬满衣襟，山野间的冷意闻讯赶来',
    thunder: '云中雷兽睁眼，吐出一道青雷',
    wind: '青冥里的长风认出旧主，折身归来',
    dark: '九幽之水漫过脚背，带走四周光亮',
    poison: '万蛊齐鸣，吐尽腹中碧气',
    blood: '血河从虚空里映出，潮头低低咆哮',
    shadow: '四周影子离开各自的主人，悄悄聚拢',
  },
  treasure: {
    metal: '古战场的断戟残金一齐鸣动',
    fire: '朱雀衔来焚过王城的余火',
    ice: '万载寒渊裂开一道缝，寒潮涌出',
    thunder: '紫霄雷府准了奏请，降下一道官雷',
    wind: '卷走过诸侯旌旗的罡风俯冲而下',
    dark: '幽都城门半启，漏出一道绝光',
    poison: '灭过一国的奇毒重见天日，碧焰无声',
    blood: '百年前渗进沙场的血由地底升起',
    shadow: '在太虚里藏了三朝的影子应召现身',
  },
  dao: {
    metal: '先天一点锐意，不假铜铁',
    fire: '大日未落，先借走它的正午',
    ice: '万物静到极处，寂意自成寒流',
    thunder: '天劫将至未至，截下其中一念',
    wind: '风起于无心，过处不留名',
    dark: '光走不到的地方，忽然近在手边',
    poison: '万毒归于一味，其味甚淡',
    blood: '生死往来如潮，掬起其中一捧',
    shadow: '形已放下，只剩一道无主之影',
  },
  immortal: {
    metal: '混元初开时迸落的金屑重新聚首',
    fire: '太阳真火自日心垂下一缕',
    ice: '太阴背面的寒意照落人间',
    thunder: '都天诸雷同声应诺，并作一声',
    wind: '推动诸天的仙风在此转了个弯',
    dark: '永夜合上眼，将余光尽数交出',
    poison: '太始之初的第一滴毒悄然苏醒',
    blood: '不灭血海掀起最后一重潮',
    shadow: '无相仙影自万界抽身而回',
  },
};

/** The second half of the description, by weapon type. */
export const SHENTONG_WEAPON_CLAUSES: Readonly<Record<WeaponType, string>> = {
  sword: '随剑锋化作一线寒芒，直取敌身。',
  saber: '随刀锋化作沉重斩势，迎面压向敌手。',
  spear: '沿枪身汇聚于枪尖，贯向远处要害。',
  staff: '贯入长棍两端，随横扫重击倾泻而出。',
  hammer: '凝于锤首，在重击落下时轰然爆发。',
};

/** The move descriptions of the universal arts, by their number within grade and weapon. */
export const UNIVERSAL_SHENTONG_CLAUSES: Readonly<Record<WeaponType, readonly string[]>> = {
  sword: [
    '剑尖缓起疾落，千般变化收作一刺。',
    '让过来招半寸，循着空门长驱直入。',
    '步随剑转，一口气连出数剑，不容人换息。',
    '舍去所有虚招，认准中宫，一剑递到底。',
    '剑圈由大收小，守到滴水不漏时骤然反击。',
  ],
  saber: [
    '双手举刀过顶，借全身之重直劈而下。',
    '踏步抢入怀中，横刀拦腰，一斩即走。',
    '拧腰旋身，刀光绕体一周，仍斩回原处。',
    '刀背先压住兵刃，翻腕以刃口平推。',
    '刀势由高而低缓缓沉下，触敌才陡然发力。',
  ],
  spear: [
    '后足蹬地，腰臂拉成一线，枪尖直贯中路。',
    '枪花乱人眼目，真正的一刺藏在花心。',
    '枪杆贴臂滑出，比对手料想的长了一尺。',
    '横枪荡开左右，趁阵脚未合挺身突刺。',
    '一刺不中并不收手，垫步追上，再送三寸。',
  ],
  staff: [
    '双手握定棍尾，自上而下沉沉压落。',
    '棍身盘旋不止，一圈大过一圈，将人卷入其中。',
    '以棍拄地立稳身形，待来势用老，翻棍反挑。',
    '平腰横扫，不辨虚实，一概打将出去。',
    '棍影合成一堵墙，再把整堵墙推向对手。',
  ],
  hammer: [
    '沉腰蓄力，将浑厚锤势集中于一点砸落。',
    '锤走低处，先撼其足，再补一记上撩。',
    '连砸三记，记记落在同一处，不破不止。',
    '抡圆锤柄蓄住旋劲，松肩时横荡而出。',
    '立定不退，以锤面迎上来招，硬生生震回去。',
  ],
};
