/*
 * Runs `formatRecordText` over a table of entries and compares each result with the full expected
 * sentence. Many rows pin a branch or a fallback rather than the plain case: missing arguments,
 * clamped numbers, lists shortened to three names, and the argument layout of older saves. Because
 * whole sentences are compared, a change of wording or punctuation in a covered text needs a
 * change here too.
 */
import { describe, expect, it } from 'vitest';
import { formatRecordText } from './recordTexts';

// The last two rows guard the lookup and the substitution. `$&` and `{0}` given as names must come
// out literally, and `constructor`, which every plain object inherits, must count as an unknown
// code.
describe('formatRecordText', () => {
  // Each row holds the code, the arguments and the expected text. The title prints the arguments
  // as JSON, which tells rows with the same code apart, such as the three for `disciple_fallen`.
  it.each<[string, string[], string]>([
    ['sect_founded', ['青云宗'], '青云宗正式开宗立派'],
    ['sect_founded', [], '宗门正式开宗立派'],
    ['sect_master_succeeded', ['甲', ''], '甲被推举为宗主'],
    ['disciple_breakthrough_failed', ['弟子', '甲'], '弟子 · 甲 突破失败'],
    ['disciple_fallen', ['长老', '甲', '寿元耗尽', '金丹'], '长老 · 甲 因寿元耗尽陨落（金丹）'],
    ['disciple_fallen', ['长老', '甲', '执行任务堂战斗中陨落'], '长老 · 甲 在执行任务堂战斗中陨落'],
    ['disciple_fallen', ['长老', '甲', '历练战斗陨落', '金丹'], '长老 · 甲 因历练战斗陨落（金丹）'],
    ['disciple_assigned_peak', ['甲', '丹峰', 'steward', ''], '丹峰峰主将甲分入丹峰'],
    ['disciple_assigned_peak', ['甲', '丹峰', '', '', '', '', 'steward', '乙'], '峰主乙将甲分入丹峰'],
    ['disciple_assigned_peak', ['甲', '丹峰', 'manual'], '玩家将甲编入丹峰'],
    [
      'force_trade_negotiation',
      ['甲', '乙', '丹药', '140.2', 'failed'],
      '甲前往乙协商长期采购丹药（预计成功率100%），对方婉拒了本次提议',
    ],
    [
      'force_incoming_diplomacy_resolved',
      ['a', 'b', 'c', '拒绝', '-3'],
      'a使者b提出c，本宗选择拒绝，双方关系 -3',
    ],
    [
      'force_incoming_diplomacy_resolved',
      ['a', 'b', 'c', '接受', '0'],
      'a使者b提出c，本宗选择接受，关系未变',
    ],
    [
      'force_trade_delivery_settled',
      ['甲', '铁剑、木枪、石锤、铜刀、竹棍', '12', '3400'],
      '甲完成一次铁剑、木枪、石锤等5种武器采购，本宗交付12件并获得3,400灵石',
    ],
    ['force_trade_delivery_settled', ['甲', '丹药', '0', '0'], '甲商队前来采购丹药，空手而归'],
    ['territory_gained', ['白石坡', '白石散修会', 'negotiation'], '白石散修会归附，本宗和平接管白石坡'],
    ['territory_gained', ['白石坡', '青木门', 'conquest'], '本宗战胜青木门，攻占白石坡'],
    [
      'territory_gained',
      ['甲地、乙地、丙地、丁地', '', 'year'],
      '本年先后将甲地、乙地、丙地等4处无主之地纳入疆域',
    ],
    ['disciple_defected', ['弟子', '甲', '青木门'], '弟子 · 甲 因归属感过低叛逃，转投青木门'],
    ['disciple_defected', ['', '甲、乙'], '本年先后有甲、乙等2人因归属感过低叛逃'],
    ['war_declared', ['青木门', 'npc'], '青木门向本宗宣战'],
    ['war_declared', ['青木门', 'vassal'], '本宗脱离青木门自立，双方开战'],
    ['force_fallen', ['青木门', '大罗魔宫', 'war'], '青木门覆灭于大罗魔宫之手，与本宗的战事就此了结'],
    ['force_fallen', ['青木门', '大罗魔宫', 'overlord'], '青木门覆灭于大罗魔宫之手，本宗脱离附庸，不再上供'],
    ['team_lost', ['征服·白石坡', 'scattered'], '「征服·白石坡」的队伍溃散，无人可继续行动'],
    ['expense_warning', ['1200', '3400'], '宗门入不敷出：每月收入1,200灵石，支出3,400灵石'],
    ['economy_summary', ['100', '5000'], '经济统计：辖地供奉 +100灵石（疆域总人口 5,000）'],
    [
      'economy_summary',
      ['1', '2', '30', '4', '5', '6', '7'],
      '经济统计：辖地供奉 +1灵石（疆域总人口 2）；附庸上供 +7灵石；月俸支出 30 灵石，足额4人、欠俸5人，其中6人月俸足额但仍不够修炼所需',
    ],
    [
      'task_completed',
      ['弟子', '甲', '3', '巡山', '成功', '', '无人受伤', '无人陨落', '北岭'],
      '由弟子甲统领的3人小队于北岭执行「巡山」：成功；无人受伤；无人陨落。',
    ],
    ['task_item_delivered', ['委托', '剑', '0', '乙', '剑谱'], '向乙交付剑×1，完成「委托」，另获《剑谱》'],
    ['task_reward_granted', ['巡山', '0', '0'], '任务结算：「巡山」未获得基础报酬'],
    [
      'world_cave_exploration_settled',
      ['id', '寒潭', 'spirit', '12.9', '主机缘', '', '3', '2', '1.256', ''],
      '灵级洞府探索结算：「寒潭」灵石 +12；主机缘；本宗入洞实力第3/3（收益×1.26）',
    ],
    [
      'world_cave_exploration_settled',
      [],
      '未知品级洞府探索结算：「古修洞府」灵石 +0；本宗入洞实力第1/1（收益×1.00）',
    ],
    ['wandering_merchant_sale', ['3', '1200'], '本宗向云游商人出售3种物品，共1,200件，获得0灵石'],
    ['disciple_renamed', ['$&', '{0}'], '$&更名为{0}'],
    ['constructor', ['a'], ''],
  ])('%s %j', (code, args, text) => {
    // Only the public function is called, so a row also covers the table entry and the readers in
    // `Args` that its formatter uses.
    expect(formatRecordText(code, args)).toBe(text);
  });
});
