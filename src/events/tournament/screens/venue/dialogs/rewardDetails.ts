/*
 * Lists what the sect received in this edition and, on a second tab, the rules behind it. Member
 * rewards and item grants are first reduced to plain `Entry` tuples, which one row builder then
 * draws, so both tabs share a layout. The dialog only reads the recorded rewards and never grants
 * anything, which is why it can be opened repeatedly. A reward error from the service replaces the
 * progress text and changes the status colour on both tabs.
 */
import { GRADE_NAMES } from '../../../../../base/Grade';
import { getItemDefinition } from '../../../../../catalogs/items/ItemCatalog';
import { type Build, column, grow, palette, picture, row, text } from '../../../../../ui';
import { kunlunPlacementName } from '../../../competition/bracket';
import type { KunlunMemberReward, KunlunRewardGrant } from '../../../KunlunEdition';
import { KunlunTournamentService } from '../../../KunlunTournamentService';
import { kunlunRewardGrade, kunlunRewardSkillName } from '../../../rewards/KunlunRewardRules';
import type { Venue } from '../Venue';
import { type DialogTab, openDialog, pagedRows, tabbedContent } from './dialogPieces';

/**
 * The icon is left out for entries that have no picture, such as rules and member rewards.
 */
type Entry = readonly [title: string, detail: string, icon?: string];

/**
 * Only the skill name is filled in. The amounts are literals in the texts, so a change to the
 * reward rules has to be repeated here.
 */
function listRules(skill: string): Entry[] {
  return [
    [`预选未晋级：每人${skill}＋1—2`, '仅奖励真实参赛代表，不发物品'],
    [`八强：每人${skill}＋3—4`, '本阶配方的两份完整材料'],
    [`四强：每人${skill}＋5—6`, '四份材料＋成品：丹药/符箓3件，武器/阵盘1件'],
    [`亚军：每人${skill}＋7—8`, '成品6件（武器/阵盘2件）＋本阶典籍1部'],
    [`冠军：每人${skill}＋10—12`, '成品9件（武器/阵盘3件）＋高一阶典籍1部'],
    ['1—2级凡级 · 3—4级精级 · 5—6级灵级', '7—8级宝级 · 9级道级 · 10级仙级；典籍仙级封顶'],
    ['专长上限500，显示实际增加数值', '缺席不领奖；结算前陨落或离宗的代表不增加专长'],
    ['典籍优先选未收录，同阶全收录则增加副本', '缺少目标品阶目录时选现有低一阶，明细显示实际品阶'],
  ];
}

/**
 * A gain of 0 with a reason shows the reason alone, since "500 → 500" would tell nothing. A
 * partial gain keeps both: from 498 to 500 the title says ＋2 and the detail reads "498 → 500"
 * followed by the reason.
 */
function describeMemberReward(reward: KunlunMemberReward, skill: string): Entry {
  const { name, actualGain, before, after, reason, granted } = reward;
  const title = `${name} · ${skill}＋${actualGain}`;
  if (!granted) return [title, '尚未发放'];
  return [title, reason && actualGain === 0 ? reason : `${before} → ${after} · ${reason || '已发放'}`];
}

/**
 * A grant that is not complete shows its progress, for example 1 of 3 as "已发1/3". Scriptures skip
 * the item catalog and so have no icon.
 */
function describeGrant({
  kind,
  id,
  name,
  grade,
  count,
  grantedCount = 0,
  granted,
}: KunlunRewardGrant): Entry {
  const isScripture = kind === 'scripture';
  const state = granted ? (isScripture ? '已收入藏经阁' : '已收入库房') : `已发${grantedCount}/${count}`;
  const icon = isScripture ? undefined : getItemDefinition(id)?.iconPath;
  return [`${name} × ${count}`, `${GRADE_NAMES[grade]} · ${state}`, icon];
}

function entryRow([title, detail, icon]: Entry): Build {
  return slot =>
    row(slot, { background: 'section', padding: { x: 30 }, gap: 18 }, [
      icon !== undefined && (slot => picture(slot, icon, { width: 76, height: 76 })),
      grow(slot =>
        column(slot, { height: 0, align: 'start' }, [
          slot => text(slot, title, { style: 'label' }),
          slot => text(slot, detail, { style: 'caption' }),
        ]),
      ),
    ]);
}

export function showRewardDetails(venue: Venue): void {
  const { edition } = venue;
  const { members = [], grants = [], settledAtMonth, divisionLevel } = edition.rewards ?? {};
  const placement = edition.competition?.placement ?? 0;
  // The level stored with the rewards comes first, so a settled edition is described by the level
  // it was settled at. The edition's own level and then 1 are fallbacks.
  const level = divisionLevel ?? edition.divisionLevel ?? 1;
  const skill = kunlunRewardSkillName(edition);
  const error = KunlunTournamentService.getRewardError();
  const entries = [
    ...members.map(reward => describeMemberReward(reward, skill)),
    ...grants.map(describeGrant),
  ];
  // An empty list would leave the tab blank, so one row explains why, with the service's error as
  // its detail if there is one.
  if (entries.length === 0)
    entries.push([placement === 0 ? '本宗缺席本届大会' : '奖励尚未结算', error || '暂无奖励记录']);
  const progress = settledAtMonth === undefined ? '奖励尚未结算' : '奖励已结算，重复查看不会重复发放';
  const tab = (label: string, status: string, rows: readonly Entry[]): DialogTab => ({
    label,
    status: slot => text(slot, status, { style: 'detail', color: error ? palette.cinnabar : palette.jade }),
    build: slot => pagedRows(slot, rows.map(entryRow)),
  });
  const division = KunlunTournamentService.getDivisionName(level);
  const grade = GRADE_NAMES[kunlunRewardGrade(level)];
  openDialog(venue, { title: '本届奖励' }, [
    slot =>
      column(slot, { gap: 4 }, [
        slot => text(slot, `${kunlunPlacementName(placement)} · ${division}`, { style: 'heading' }),
        slot => text(slot, `奖励基础品阶：${grade} · 按开幕时等级结算`, { style: 'caption' }),
      ]),
    slot =>
      tabbedContent(slot, [
        tab('奖励明细', error || progress, entries),
        tab('奖励规则', '按最终名次发一档，奖励不逐轮叠加', listRules(skill)),
      ]),
  ]);
}
