/*
 * Turns a log entry, given as a code and a list of string arguments, into the Chinese sentence
 * that the player reads. `formatRecordText` looks the code up in one table, where a row is either
 * a template with numbered placeholders or a function that reads the arguments through `Args`.
 * Arguments are known only by their position, so whoever writes an entry and the row that reads it
 * must agree on the order. Missing or malformed arguments lead to default words, zeros or left-out
 * clauses instead of errors, which keeps incomplete entries readable.
 */
import { formatNumber } from '../../base/formatNumber';
import { GRADE_NAMES, GRADES } from '../../base/Grade';

/** The arguments of one entry, as the texts below read them. */
class Args {
  /**
   * The list is only read, through accessors that each settle what a missing or unusable value
   * becomes, so the formatters need no checks of their own.
   */
  constructor(private readonly values: readonly string[]) {}

  /**
   * `missing` stands in only for an argument that is absent. An empty string is kept, since
   * entries use it to say that there is nothing to tell.
   */
  text(position: number, missing = ''): string {
    return this.values[position] ?? missing;
  }

  /**
   * Empty, non-numeric and infinite values all read as 0, so no text can show "NaN".
   */
  number(position: number): number {
    const value = Number(this.text(position));
    return Number.isFinite(value) ? value : 0;
  }

  /**
   * Rounds down, also below zero: "12.9" gives 12 and "-0.5" gives -1.
   */
  whole(position: number): number {
    return Math.floor(this.number(position));
  }

  /**
   * For quantities that can't be negative: "-3" gives 0.
   */
  amount(position: number): number {
    return Math.max(0, this.whole(position));
  }

  /** A number with its digits grouped; any other text as it is. */
  figure(position: number): string {
    // Only plain digits are grouped, so "3400" becomes "3,400", while a signed, decimal or empty
    // value passes through unchanged. An absent one reads as "0".
    const text = this.text(position, '0');
    return /^\d+$/.test(text) ? formatNumber(Number(text)) : text;
  }

  /** Reads a quantity, which is at least 1. */
  count(position: number): number {
    // Zero, negative and unreadable values all become 1, so "×0" or a team of nobody is never
    // shown.
    return Math.max(1, Math.floor(this.number(position) || 1));
  }

  percent(position: number): number {
    // Rounds down and clamps to 0 to 100: "140.2" is shown as 100.
    return Math.min(100, this.amount(position));
  }

  /** Substitutes the argument for "{}" in `around`; empty when the argument is empty. */
  ifAny(position: number, around: string): string {
    // The replacement is a function because `replace` gives patterns such as `$&` in a replacement
    // string a special meaning, and a name must be inserted as it is.
    const value = this.text(position);
    return value && around.replace('{}', () => value);
  }
}

/** Either a template with {position} placeholders followed by defaults for missing arguments, or a formatter. */
type RecordText = readonly [template: string, ...missing: string[]] | ((args: Args) => string);

const UNNAMED_DISCIPLE = '无名弟子';

/** The causes of violent deaths end in "陨落" themselves, and some name an occasion: "执行任务堂战斗中陨落". */
function formatDeath(args: Args): string {
  // The ending is cut off here because the sentence adds it again. "历练战斗陨落" becomes "历练战斗" and
  // takes "因"; "执行任务堂战斗中陨落" becomes "执行任务堂战斗中", whose last character marks an occasion and takes
  // "在".
  const cause = args.text(2, '不明原因').replace(/陨落$/, '');
  const preposition = /[中时]$/.test(cause) ? '在' : '因';
  return `${args.text(0, '弟子')} · ${args.text(1, '无名')} ${preposition}${cause}陨落${args.ifAny(3, '（{}）')}`;
}

/**
 * Serves both `task_combat_resolved` and `task_completed`, so the two must keep the same argument
 * order. A missing size counts as 1, and then the leader is named alone without a team.
 */
function formatTaskResult(args: Args): string {
  const leader = args.text(0, '弟子') + args.text(1, '无名');
  const size = args.count(2);
  const team = size > 1 ? `由${leader}统领的${size}人小队` : leader;
  const outcome = args.text(4, '战斗结束') + args.ifAny(5, '，消耗{}');
  const losses = `${args.text(6, '无人员受伤')}；${args.text(7, '无人员陨落')}`;
  return `${team}${args.ifAny(8, '于{}')}执行「${args.text(3, '讨伐任务')}」：${outcome}；${losses}。`;
}

/**
 * Both spot trade codes share this layout. The last argument, the reason, is read only when the
 * caravan came back without a deal.
 */
function formatSpotTrade(args: Args, isSettled: boolean): string {
  const isSale = args.text(2) === 'sell';
  const deal = isSale ? '出售' : '采购';
  const leader = args.text(0, '本宗领队');
  const force = args.text(1, '目标势力');
  const load = `${args.text(6, '货物')}，共${args.text(3, '0')}种、${args.figure(4)}份，货值${args.figure(5)}灵石`;
  if (isSettled) {
    return `${leader}率商队前往${force}完成${deal}：${load}，${isSale ? '灵石已入账' : '货物已收入库房'}`;
  }
  const reason = args.text(7, '交易未完成');
  return `${leader}率商队从${force}返宗，因${reason}取消${deal}：${load}；暂扣的灵石或货物已全部退回`;
}

function formatPeakAssignment(args: Args): string {
  const name = args.text(0, UNNAMED_DISCIPLE);
  // A known mode at position 2 marks the short layout. Otherwise the mode is read from position 6
  // and the master from 7, as in `['甲', '丹峰', '', '', '', '', 'steward', '乙']`.
  const hasPlainMode = args.text(2) === 'manual' || args.text(2) === 'steward';
  // Entries of older saves have extra arguments between the peak and the mode.
  const [modeAt, masterAt] = hasPlainMode ? [2, 3] : [6, 7];
  // Any mode but `steward`, including a missing one, is credited to the player.
  if (args.text(modeAt) !== 'steward') return `玩家将${name}编入${args.text(1, '专业峰')}`;
  // Without a master's name the peak's own name identifies the master, as in "丹峰峰主".
  const master = args.ifAny(masterAt, '峰主{}') || `${args.text(1, '本峰')}峰主`;
  return `${master}将${name}分入${args.text(1, '专业峰')}`;
}

/**
 * Entries may stop after the first two arguments, and the later clauses then vanish because their
 * numbers read as 0. Tribute from vassals is the last argument, though it is told before the
 * stipends.
 */
function formatEconomySummary(args: Args): string {
  const vassal = args.number(6) > 0 ? `；附庸上供 +${formatNumber(args.number(6))}灵石` : '';
  // Told only as part of the stipend clause, so it is lost when no stipends were paid.
  const short = args.number(5) > 0 ? `，其中${args.number(5)}人月俸足额但仍不够修炼所需` : '';
  const stipends =
    args.number(2) > 0
      ? `；月俸支出 ${formatNumber(args.number(2))} 灵石，足额${args.text(3, '0')}人、欠俸${args.text(4, '0')}人${short}`
      : '';
  return `经济统计：辖地供奉 +${formatNumber(args.number(0))}灵石（疆域总人口 ${formatNumber(args.number(1))}）${vassal}${stipends}`;
}

/**
 * Reads the list that `listCaveSettlementArgs` builds. Position 0, the incident's id, isn't shown.
 */
function formatCaveSettlement(args: Args): string {
  // Searching the known grades first keeps an unknown id from being used as a key; it gives "未知品级"
  // instead.
  const grade = GRADES.find(id => id === args.text(2));
  const rank = args.count(6);
  // A missing, unreadable or zero multiplier counts as 1. "1.256" is shown as 1.26.
  const multiplier = Math.max(0, args.number(8) || 1).toFixed(2);
  return [
    `${grade ? GRADE_NAMES[grade] : '未知品级'}洞府探索结算：「${args.text(1, '古修洞府')}」灵石 +${formatNumber(args.amount(3))}`,
    args.ifAny(4, '；{}'),
    args.ifAny(5, '；额外发现《{}》'),
    `；本宗入洞实力第${rank}/${Math.max(rank, args.count(7))}（收益×${multiplier}）`,
    args.ifAny(9, '；消耗{}'),
  ].join('');
}

function formatCaveRelation(args: Args): string {
  const force = args.text(1);
  const who =
    args.text(2) === 'opponent_yielded' ? `${force}因实力悬殊放弃争夺` : `本宗接受与${force}的争夺战`;
  // A change of 0 means that the relation could fall no further. Other values are printed as
  // stored, so the sign has to come with the argument.
  const relation = args.number(3) === 0 ? '关系已达下限' : `关系${args.text(3)}`;
  return `洞府「${args.text(0)}」：${who}，${relation}（当前${args.text(4)}）`;
}

function formatTaskReward(args: Args): string {
  const title = args.text(0, '委托');
  const [lingShi, shengWang, extra] = [args.amount(1), args.amount(2), args.ifAny(3, '，另获{}')];
  // One reward of the three is enough for the full sentence, which then shows +0 for the numbers
  // that are missing.
  return lingShi || shengWang || extra
    ? `任务结算：「${title}」报酬已入账，灵石 +${formatNumber(lingShi)}，声望 +${formatNumber(shengWang)}${extra}`
    : `任务结算：「${title}」未获得基础报酬`;
}

/**
 * Any result other than `success` reads as a refusal. The money carried along is mentioned only
 * when it is above 0.
 */
function formatLocalNegotiation(args: Args): string {
  const offer = args.amount(6) > 0 ? `，暂携灵石${formatNumber(args.amount(6))}` : '';
  const result = args.text(5) === 'success' ? '对方接受条件，本宗和平接管此地' : '对方拒绝条件，使者返宗';
  const talks = `${args.text(0, '本宗使者')}前往${args.text(2, '目标地块')}与${args.text(1, '当地掌控者')}进行${args.text(3, '交涉')}`;
  return `${talks}（预计成功率${args.percent(4)}%${offer}），${result}`;
}

/** Only an order for weapons names several goods: the kinds that were sold, or all that were asked for. */
function formatTradeDelivery(args: Args): string {
  const force = args.text(0, '其他宗门');
  // The goods arrive as one string joined by "、". Up to three are listed in full; five give the
  // first three and "等5种武器".
  const goods = args.text(1, '特色商品').split('、');
  const named = goods.slice(0, 3).join('、') + (goods.length > 3 ? `等${goods.length}种武器` : '');
  // A delivered quantity of 0 means that the caravan left with nothing, and only then is the
  // reason at position 4 used.
  return args.amount(2) > 0
    ? `${force}完成一次${named}采购，本宗交付${args.figure(2)}件并获得${args.figure(3)}灵石`
    : `${force}商队前来采购${named}，${args.ifAny(4, '因{}')}空手而归`;
}

function formatIncomingDiplomacy(args: Args): string {
  const change = args.whole(4);
  // A negative number brings its own minus sign, so only a gain needs one added: 3 gives "+3" and
  // -3 stays "-3".
  const relation = change === 0 ? '，关系未变' : `，双方关系 ${change > 0 ? '+' : ''}${change}`;
  const visit = `${args.text(0, '其他宗门')}使者${args.text(1, '无名')}提出${args.text(2, '往来请求')}`;
  return `${visit}，本宗选择${args.text(3, '稍后处理')}${relation}`;
}

/**
 * The keys are the codes of the log entries and also form `RecordCode`, which `satisfies` makes
 * possible by checking the rows without widening the keys. Renaming or removing one leaves the
 * entries that carry it with an empty text, so a code stays even when only older logs contain it.
 */
const RECORD_TEXTS = {
  // The sect and its people
  sect_founded: ['{0}正式开宗立派', '宗门'],
  sect_advanced: ['本宗晋升{0}阶 · {1}', '新', '声名更盛'],
  // An empty second argument means that there is no predecessor who steps down, so the new master
  // counts as elected.
  sect_master_succeeded: a => {
    const master = a.text(0, UNNAMED_DISCIPLE);
    return a.text(1) ? `${master}承继宗主之位，${a.text(1)}退居太上长老` : `${master}被推举为宗主`;
  },
  disciple_joined: ['{0} · {1} 正式入宗', '外门弟子', '无名'],
  disciple_renamed: ['{0}更名为{1}', UNNAMED_DISCIPLE, UNNAMED_DISCIPLE],
  disciple_expelled: ['{0} · {1} 被逐出宗门', '弟子', '无名'],
  // One code covers two forms. Several names joined by "、" make a yearly summary without rank or
  // destination; a single name gives the full sentence about one disciple.
  disciple_defected: a => {
    const names = a.text(1, '无名').split('、');
    return names.length > 1
      ? `本年先后有${names.slice(0, 3).join('、')}等${names.length}人因归属感过低叛逃`
      : `${a.text(0, '弟子')} · ${names[0]} 因归属感过低叛逃，转投${a.text(2, '其他宗门')}`;
  },
  disciple_advanced: ['{0} · {1} 突破{2}', '弟子', '无名', '新境界'],
  disciple_breakthrough_failed: a =>
    `${a.text(0, '弟子')} · ${a.text(1, '无名')} 突破失败${a.ifAny(2, '（{}）')}`,
  disciple_enlightenment_pill: [
    '{0} · {1} 服用悟道丹：{3}+5，提升至{2}',
    '弟子',
    '无名',
    '新境界',
    '最高技艺',
  ],
  disciple_fallen: formatDeath,
  disciple_revived: ['{0} · {1} 服用{2}复生', '弟子', '无名', '复活丹'],
  disciple_revived_by_ad: ['{0} · {1} 借天机灵影复生', '弟子', '无名'],
  dao_partner_promotion_started: [
    '宗门开始促成{0}与{1}的道侣之缘，一年后见分晓',
    UNNAMED_DISCIPLE,
    UNNAMED_DISCIPLE,
  ],
  dao_partner_promotion_failed: [
    '宗门促成{0}与{1}结为道侣未果，二人不再接受彼此的主动促成',
    UNNAMED_DISCIPLE,
    UNNAMED_DISCIPLE,
  ],
  dao_partners_formed: a =>
    `${a.text(2) === 'promotion' ? '经宗门促成，' : ''}${a.text(0, UNNAMED_DISCIPLE)}与${a.text(1, UNNAMED_DISCIPLE)}结为道侣`,
  dao_partners_ended: ['{0}与{1}解除道侣关系', UNNAMED_DISCIPLE, UNNAMED_DISCIPLE],
  offspring_conceived: ['{0}与{1}有了身孕', UNNAMED_DISCIPLE, UNNAMED_DISCIPLE],
  offspring_born: a => {
    const child = a.text(3) === 'female' ? '女儿' : '儿子';
    return `${a.text(0, UNNAMED_DISCIPLE)}与${a.text(1, UNNAMED_DISCIPLE)}诞下一名${child}，取名${a.text(2, '无名')}`;
  },
  offspring_enlightened: ['{0}年满八岁，正式启蒙入门', '无名子嗣'],
  disciple_identities_reviewed: ['{0}十年身份评定：{1}', '本峰'],
  disciple_assigned_peak: formatPeakAssignment,
  // The mode at position 3 decides which argument matters: the office at position 2 for `office`,
  // otherwise the peak at position 1.
  member_recalled_main_peak: a =>
    a.text(3) === 'office'
      ? `玩家撤去${a.text(2, '诸峰职司')}，将${a.text(0, '无名成员')}调回主峰`
      : `玩家将${a.text(1, '诸峰')}弟子${a.text(0, UNNAMED_DISCIPLE)}调回主峰`,
  disciple_waiting_main: a =>
    `${a.text(0, UNNAMED_DISCIPLE)}暂留主峰，修炼《${a.text(2, '混元引气诀')}》：${a.ifAny(1, '首荐{}，')}${a.text(3, '等待分峰')}`,
  training_returned: ['{0}完成{1}历练返宗，{2}。', '弟子', '外出', '收获已结算'],
  training_encounter: ['{0}在{1}【{2}】：{3}', '弟子', '历练途中', '宗门交往'],
  training_ground_completed: [
    '{0}于演武堂完成本级演武，武道累计提升{1}点，已自行离场',
    UNNAMED_DISCIPLE,
    '0',
  ],

  // Territory and other forces
  territory_tribute: a => `辖地供奉 +${a.figure(0)}灵石（疆域总人口 ${a.figure(1)}）`,
  territory_rare_material_received: ['{0}收获：{1}{2}×{3}，已收入库房', '高危领地', '', '稀有材料', '0'],
  headquarters_relocated: ['本宗总驻地由{0}迁至{1}，旧驻地保留为普通领地', '旧驻地', '新驻地'],
  invasion_ended: ['{0}', '来犯之敌已经退去'],
  territory_lost: a => {
    const culprit = a.text(1, '来犯之敌');
    const fate = a.text(2) === 'beasts' ? `遭${culprit}肆虐，沦为无主之地` : `为${culprit}所占`;
    return `本宗领地${a.text(0)}失守，${fate}`;
  },
  // The third argument selects the form. For `year` the first one holds several places joined by
  // "、", of which three are named and all are counted; anything unknown reads as a conquest.
  territory_gained: a => {
    if (a.text(2) === 'negotiation') return `${a.text(1, '当地势力')}归附，本宗和平接管${a.text(0)}`;
    if (a.text(2) !== 'year') return `本宗战胜${a.text(1, '当地势力')}，攻占${a.text(0)}`;
    const names = a.text(0).split('、');
    return `本年先后将${names.slice(0, 3).join('、')}等${names.length}处无主之地纳入疆域`;
  },
  // The second argument tells who began the war. Any value but `npc` and `vassal` means that the
  // player's sect declared it.
  war_declared: a => {
    const force = a.text(0, '敌对势力');
    if (a.text(1) === 'npc') return `${force}向本宗宣战`;
    return a.text(1) === 'vassal' ? `本宗脱离${force}自立，双方开战` : `本宗向${force}宣战`;
  },
  war_ended: ['本宗与{0}停战议和', '敌对势力'],
  // The third argument adds what the fall means for the player's sect: the end of vassalage or of
  // a war. Without either, only the fall itself is told.
  force_fallen: a => {
    const fall = `${a.text(0, '敌对势力')}覆灭于${a.text(1, '外敌')}之手`;
    if (a.text(2) === 'overlord') return `${fall}，本宗脱离附庸，不再上供`;
    return a.text(2) === 'war' ? `${fall}，与本宗的战事就此了结` : fall;
  },
  force_headquarters_captured: ['本宗攻陷{0}总驻地，等待决定其最终命运', '敌对势力'],
  force_vassalized: a =>
    `${a.text(0, '敌对势力')}向本宗臣服，保留总驻地；其余${a.text(1, '0')}格领地归本宗，每月上供${a.figure(2)}灵石`,
  force_defeated: a =>
    `本宗覆灭${a.text(0, '敌对势力')}，接管${a.text(1, '0')}格领地，缴获灵石${a.figure(2)}${a.ifAny(3, '、{}')}${a.ifAny(4, '、{}')}`,
  // The plus sign is fixed in the text, and `amount` keeps a negative change from following it.
  force_diplomatic_visit: a =>
    `${a.text(0, '本宗使者')}完成对${a.text(1, '目标势力')}的${a.text(2, '正式拜访')}${a.ifAny(4, '，送交{}')}，双方关系 +${a.amount(3)}`,
  force_trade_negotiation: a => {
    const result = a.text(4) === 'success' ? '双方正式缔结贸易协约' : '对方婉拒了本次提议';
    return `${a.text(0, '本宗使者')}前往${a.text(1, '目标势力')}协商长期采购${a.text(2, '特色商品')}（预计成功率${a.percent(3)}%），${result}`;
  },
  local_negotiation_resolved: formatLocalNegotiation,
  force_incoming_diplomacy_resolved: formatIncomingDiplomacy,
  force_trade_started: ['本宗与{0}缔结{2}年贸易协约，对方将定期采购{1}', '其他宗门', '特色商品', '十'],
  force_trade_delivery_settled: formatTradeDelivery,
  force_trade_ended: ['本宗与{0}的贸易协约结束（{1}）', '其他宗门', '期满'],

  // Trade and money
  wandering_merchant_arrived: ['云游商人到访本宗，将停留一年；其间可在库存中按基础价五折出售物品'],
  wandering_merchant_departed: ['云游商人辞别本宗，继续云游四方'],
  wandering_merchant_sale: a =>
    `本宗向云游商人出售${a.text(0, '0')}种物品，共${a.figure(1)}件，获得${a.figure(2)}灵石`,
  merchant_spot_trade_settled: a => formatSpotTrade(a, true),
  merchant_spot_trade_returned: a => formatSpotTrade(a, false),
  economy_summary: formatEconomySummary,
  // Only in the logs of older games.
  expense_warning: a => `宗门入不敷出：每月收入${a.figure(0)}灵石，支出${a.figure(1)}灵石`,

  // Workshops
  alchemy_furnace_built: ['炼丹房第{0}炉位建成{1} Lv.{2}', '一', '玄铜丹炉', '1'],
  alchemy_furnace_upgraded: ['炼丹房第{0}炉位升级为{1} Lv.{2}', '一', '高阶丹炉', '2'],
  refining_furnace_built: ['炼器室第{0}工位建成{1} Lv.{2}', '一', '玄铁熔炉', '1'],
  refining_furnace_upgraded: ['炼器室第{0}工位升级为{1} Lv.{2}', '一', '高阶熔炉', '2'],
  weapon_refined: ['{0}炼成{2}·{1}，已收入库房', '无名炼器师', '武器', '中品'],

  // Commissions, caves and battles
  task_combat_resolved: formatTaskResult,
  task_completed: formatTaskResult,
  task_reward_granted: formatTaskReward,
  team_lost: a =>
    `「${a.text(0, '委托')}」的队伍${a.text(1) === 'fallen' ? '全员陨落' : '溃散，无人可继续行动'}`,
  contest_ended: ['{0}', '争夺已见分晓'],
  beast_tide_ended: ['本轮{0}平息，{1}支兽群中击退{2}支', '兽潮', '0', '0'],
  // The quantity goes through `count`, so a stored "0" is shown as ×1.
  task_item_delivered: a =>
    `向${a.text(3, '发布方')}交付${a.text(1, '指定成品')}×${a.count(2)}，完成「${a.text(0, '成品委托')}」${a.ifAny(4, '，另获《{}》')}`,
  world_cave_exploration_settled: formatCaveSettlement,
  world_cave_relation_changed: formatCaveRelation,
  sect_defense_started: ['{0}进攻本宗；{1}进入迎战状态', '敌对宗门', '护宗大阵'],
  sect_array_broken: ['{0}被敌方攻破，宗门内部失去大阵屏障', '护宗大阵'],
  sect_defense_ended: ['宗门防守战结束：{0}', '战事结束'],
  kunlun_tournament_announced: [
    '昆仑圣地使者{3}到访，告知第{0}届昆仑论道·{1}将于{2}举办，可在事务中选择出战代表',
  ],
  kunlun_tournament_registered: ['本宗已报名第{0}届昆仑论道·{1}，出战代表：{2}'],
  kunlun_tournament_opened: ['第{0}届昆仑论道·{1}开幕，{2}'],
  kunlun_tournament_ended: ['第{0}届昆仑论道·{1}落幕，本宗成绩：{2}'],
} satisfies Record<string, RecordText>;

export type RecordCode = keyof typeof RECORD_TEXTS;

/**
 * Accepts any value, so it can also test data of unknown shape. `Object.hasOwn` leaves out
 * inherited names such as `constructor`, which `in` would let through.
 */
export function isRecordCode(code: unknown): code is RecordCode {
  return typeof code === 'string' && Object.hasOwn(RECORD_TEXTS, code);
}

/** The display text of an entry; empty for an unknown code. */
export function formatRecordText(code: string, args: readonly string[]): string {
  if (!isRecordCode(code)) return '';
  const text: RecordText = RECORD_TEXTS[code];
  if (typeof text === 'function') return text(new Args(args));
  // Splitting off the template shifts the defaults, so that `missing[0]` belongs to {0}.
  const [template, ...missing] = text;
  // Everything is replaced in one pass, so a name that itself reads "{0}" isn't expanded again.
  // The pattern takes a single digit, which limits templates to positions 0 to 9.
  return template.replace(/\{(\d)\}/g, (_, position) => args[position] ?? missing[position] ?? '');
}
