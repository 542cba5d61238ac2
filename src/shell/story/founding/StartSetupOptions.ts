/*
 * Supplies the cards a player chooses from when founding a sect, from identity and motive to
 * talent, token and pursuit. Rows of plain strings go through `options`, which turns them into
 * frozen cards, while `elementalRoot` and `pursuit` build rows whose wording is shared or partly
 * kept in another table. All of it is computed once as the module loads, so the imported name and
 * root tables have to be ready by then. The cards carry wording alone; no bonus is applied here.
 */
import { START_PURSUIT_NAMES } from '../../../core/save/StartSetupData';
import { getSpiritRootById } from '../../../members/cultivation/SpiritRootTable';

/** One card of a founding question. */
export interface StartSetupOption {
  /** The value stored in the founding record. */
  readonly id: string;
  readonly title: string;
  readonly description: string;
  /** Describes the bonus, which the new save and the roster must really grant. */
  readonly benefit: string;
}

/**
 * The order matters: all four fields are strings, so the compiler cannot notice a title and a
 * description that have changed places.
 */
type Row = readonly [id: string, title: string, description: string, benefit: string];

/**
 * Freezes both the list and each card, because all importers share the same objects. Cards keep
 * the order of their rows.
 */
function options(rows: readonly Row[]): readonly StartSetupOption[] {
  return Object.freeze(
    rows.map(([id, title, description, benefit]) => Object.freeze({ id, title, description, benefit })),
  );
}

/**
 * A renamed id no longer matches the records that hold the old one. Ids are unique within a
 * question, not across questions: `alchemy` and `crafting` are both talents and pursuits.
 */
export const START_IDENTITY_OPTIONS = options([
  [
    'fallen_heir',
    '旧宗遗孤',
    '宗门虽已化作焦土，祖辈封存的最后一只纳物匣却落到了你手中。',
    '获得：随机凡级武器×1、同类凡级神通×1，以及全套凡级符箓与凡级丹药。',
  ],
  [
    'wandering_cultivator',
    '山野散修',
    '你行遍荒山野岭，靠一部功法和满囊符丹，独自熬过了无数险境。',
    '获得：合乎灵根的凡级攻伐功法×1；探灵符×10、神行符×10、小挪移符×5、补血丹×10、清毒丹×5、润脉丹×5。',
  ],
  [
    'wealthy_merchant',
    '富甲商人',
    '半生经营积下万贯家财，如今都被你换成了重立山门的第一笔本钱。',
    '获得：灵石×8100。',
  ],
  [
    'mortal_seeker',
    '凡人求道',
    '生来凡骨又如何？你倾尽家财，只为买来一次叩问仙门的机会。',
    '获得：洗髓丹×1、养气丹×3、筑基丹×2。',
  ],
  [
    'war_returnee',
    '乱军归客',
    '你从尸山血海中归来，手中兵刃与杀伐之术便是唯一的行囊。',
    '获得：随机精级武器×1、同类精级神通×1。',
  ],
  [
    'hidden_disciple',
    '隐世弟子',
    '师尊归隐之前，只留下了一卷足以支撑一脉传承的精妙功法。',
    '获得：匹配宗主灵根的精级功法×1，优先契合宗门道路。',
  ],
]);

/**
 * By the wording below, the +40 of `dao_heart` is worth 8% on a breakthrough. The +40 of
 * `authority` is worth 8% too, and its cap of 20% is reached at 100 points.
 */
export const START_MOTIVE_OPTIONS = options([
  [
    'fortune',
    '天命未绝',
    '每逢绝境，冥冥之中总有一线生机落在你身上。',
    '气运 +40；提高炼丹、炼器、制符与制阵的成功率，也能增益药园收成。',
  ],
  [
    'physique',
    '百折之骨',
    '苦难没有压垮你，反而将这副筋骨锤炼得愈发坚韧。',
    '根骨 +15；提高生命、防御、寿元与所能承载的境界上限。',
  ],
  [
    'aptitude',
    '灵台通明',
    '旁人百思不得其解的关窍，你往往只需一眼便能看透。',
    '天资 +30；修炼更快，资质评价更高。',
  ],
  [
    'dao_heart',
    '道心不退',
    '纵然前路断绝，你心中的求道之念也从未动摇。',
    '道心 +40；每 10 点道心使大境界突破成功率提高 2%。',
  ],
  [
    'spiritual_sense',
    '神识敏锐',
    '炉火的轻颤、灵气的游移、符纹的细差，都逃不过你的感知。',
    '神识 +30；提高炼丹、炼器、制符与制阵的成功率，也能增益药园收成。',
  ],
  [
    'authority',
    '掌令有威',
    '你无需高声喝令，身边之人便愿意随你共进退。',
    '威望 +40；率领多人出行时，每 10 点威望使队伍在途中遭遇战中的战力提高 2%，最高 20%。',
  ],
]);

/** The card that opens the twelve variant roots. */
export const VARIANT_ROOT_CHOICE = 'variant';

const HEAVENLY_ROOT = '天灵根：根骨、天资在 40～70 生成。';

/**
 * The title serves as the heading and again inside the benefit, so the modifier named there is
 * that of the same root.
 */
function elementalRoot(id: string, title: string, leaning: string): Row {
  return [id, title, HEAVENLY_ROOT, `七项技艺先在 20～50 随机，再叠加${title}修正；偏向${leaning}。`];
}

/**
 * The last card's id is not itself one of the variant ids; choosing it calls for a concrete root
 * from `START_VARIANT_ROOT_OPTIONS`.
 */
export const START_SPIRITUAL_ROOT_OPTIONS = options([
  elementalRoot('metal', '金灵根', '攻伐、炼器、剑修和执法'),
  elementalRoot('wood', '木灵根', '灵植、治疗、药道和丹道辅助'),
  elementalRoot('water', '水灵根', '生存、治疗、阵法和探索'),
  elementalRoot('fire', '火灵根', '攻伐、丹道、炼器和地火路线'),
  elementalRoot('earth', '土灵根', '护体、阵法、炼器和地脉路线'),
  [
    VARIANT_ROOT_CHOICE,
    '异灵根',
    '根骨、天资在 45～70 生成，具体种类可自选。',
    '从冰、雷、风、暗、光、毒、血、魂、星、音、梦、影中选择一种，再按该灵根结算七项技艺。',
  ],
]);

/**
 * `as const` keeps the literal ids in the type. Their order is also the order of the variant
 * cards.
 */
export const START_VARIANT_ROOT_IDS = [
  'ice',
  'thunder',
  'wind',
  'dark',
  'light',
  'poison',
  'blood',
  'soul',
  'star',
  'sound',
  'dream',
  'shadow',
] as const;

export const START_VARIANT_ROOT_OPTIONS = options(
  START_VARIANT_ROOT_IDS.map((id): Row => {
    // The `!` relies on each id above having an entry in the root table; without one, the
    // destructuring throws while the module loads.
    const { name, tendency } = getSpiritRootById(id)!;
    return [
      id,
      name,
      '异灵根：根骨、天资在 45～70 生成。',
      `倾向：${tendency.join('、')}。\n七项技艺先在 20～50 随机，再叠加${name}修正。`,
    ];
  }),
);

/**
 * As worded, the bonus comes before the floor: a skill of 20 becomes 50 and is then raised to 60,
 * while 45 becomes 75 and stays there.
 */
export const START_TALENT_OPTIONS = options([
  [
    'sword',
    '武道根基',
    '刀枪剑棍皆是手足延伸，百般兵刃到了你手中都能融会贯通。',
    '武道 +30；若不足 60，则提升至 60。影响兵刃、神通与战斗。',
  ],
  [
    'alchemy',
    '丹道根基',
    '你曾守着一方旧炉辨药候火，最熟悉草木在丹火中的万般变化。',
    '丹道 +30；若不足 60，则提升至 60。影响丹方研习与炼丹。',
  ],
  [
    'crafting',
    '炼器根基',
    '矿石的纹理、炉火的温度、器胚的轻鸣，都能告诉你它将成为什么。',
    '炼器 +30；若不足 60，则提升至 60。影响器谱研习、炼器与武器品相。',
  ],
  [
    'formation',
    '阵法根基',
    '山川走势与灵气流转在你眼中皆有脉络，移步落石便可借势成阵。',
    '阵法 +30；若不足 60，则提升至 60。影响阵图研习与制阵。',
  ],
  [
    'talisman',
    '符箓根基',
    '你以灵为墨、以念运笔，一张薄纸也能承载护身杀敌之威。',
    '符箓 +30；若不足 60，则提升至 60。影响符谱研习与制符。',
  ],
  [
    'medicine',
    '药道根基',
    '你识得草木荣枯，也知道怎样让一株寻常药草生出最丰沛的药性。',
    '药道 +30；若不足 60，则提升至 60。提高药园草药的品阶与产量。',
  ],
]);

export const START_TOKEN_OPTIONS = options([
  [
    'fallen_legacy',
    '旧宗玉印',
    '温润玉印上还刻着一个覆灭宗门的旧名，或许仍能换来一笔重立山门的资粮。',
    '获得：灵石×5000。',
  ],
  [
    'mortal_foundation',
    '凡人名册',
    '泛黄名册记录着旧宗治下的采药人家，随册封存的八只药箱依然齐整。',
    '获得：8 种凡级草药各 120 份。',
  ],
  [
    'ancient_site',
    '残破山门图',
    '图上标出了旧山门的数处暗仓，其中封存的药材矿料尚未被人取走。',
    '获得：8 种凡级草药各 60 份、6 种凡级矿石各 80 份。',
  ],
  [
    'hidden_sect',
    '隐世手札',
    '无名修士将多年避祸求生的心得写入手札，夹页中还藏着五张珍贵灵符。',
    '获得：玄甲护身符、御风神行符、挪移符、寻灵符、裂阵符各×1，灵石×800。',
  ],
  [
    'ore_sect',
    '带血矿契',
    '矿契边缘血迹未干，却足以让你接手六处已经开采完毕的凡矿存货。',
    '获得：6 种凡级矿石各 160 份。',
  ],
  [
    'frontier',
    '边荒开拓令',
    '持此令者可领一套开荒武备，往妖兽横行、人迹罕至之处自立门户。',
    '获得：随机精级武器×1、续断丹×1、玄甲护身符×1、御风神行符×1、寻灵符×1。',
  ],
]);

function pursuit(id: string, description: string, benefit: string): Row {
  // The title comes from the save module, so the name has a single source. Since `id` is a plain
  // string, a misspelt one compiles and leaves the card without a title.
  return [id, START_PURSUIT_NAMES[id]!, description, benefit];
}

export const START_PURSUIT_OPTIONS = options([
  pursuit(
    'path_formation',
    '更重视阵法、结界与山门格局。',
    '布阵、护山阵、聚灵阵与堪舆收益更高；宗门更擅长以阵法立足、以格局御敌。',
  ),
  pursuit(
    'recruitment',
    '更重视人口、弟子和凡俗根基。',
    '招募、人口、杂役、外门体系更强；宗门更容易用人力铺开早期经营。',
  ),
  pursuit(
    'alchemy',
    '更重视草药、炼丹和疗伤声望。',
    '草药、炼丹、疗伤、突破辅助和城镇声望更强；能靠丹药养人、救人、换资源。',
  ),
  pursuit(
    'crafting',
    '更重视矿石、法器和山门防御。',
    '矿石、建筑、防御、法器和装备路线更强；宗门更容易靠设施和装备站稳。',
  ),
  pursuit(
    'demon_slaying',
    '允许更高危险，换取战斗收益。',
    '清剿、战斗、危险地块和声望收益更高；适合主动处理妖兽邪修威胁。',
  ),
  pursuit(
    'path_talisman',
    '更重视符箓、封印与随身支援。',
    '制符、驱邪、封印、护身和远程支援更强；宗门能以易携易用的符箓支撑战斗、探索与外界委托。',
  ),
]);
