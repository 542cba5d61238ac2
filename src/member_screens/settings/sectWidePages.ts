/*
 * Builds two pages whose settings hold for the whole sect instead of one peak: how members change
 * their gongfa, and whether disciples pair up by themselves. Both show a row of choices from
 * valueRow with a card of explanations below. They differ in where a choice lives: the gongfa
 * priority is written to the session's draft and saved through the session, while the matching
 * switch is a local variable that its save button passes to DaoPartnerService.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { DAO_PARTNER_CHECK_INTERVAL_MONTHS } from '../../growth/kinship/DaoPartnerSection';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import type { MemberSettingsState } from '../../members/settings/MemberSettingsSection';
import { type Build, card, grow, row, sectionHeading, text } from '../../ui';
import { choiceButton } from '../frame/choices';
import type { SettingsPage, SettingsSession } from './SettingsSession';
import { footer, note } from './settingsPieces';

type GongfaPriority = MemberSettingsState['gongfaPriority'];

const GONGFA_CHOICES: readonly (readonly [GongfaPriority, string])[] = [
  ['suitability', '优先适合度'],
  ['grade', '优先品级'],
  ['off', '关闭'],
];

const GONGFA_RULES: Readonly<Record<GongfaPriority, readonly string[]>> = {
  suitability: [
    '根据灵根与所在山峰传承路线择法',
    '只有出现更高品级的适合功法才会转修',
    '调峰或任职时，同品级也会改修本峰功法',
    '主峰成员还会结合技艺倾向推荐路线',
  ],
  grade: ['只比较藏经阁中功法的品级', '有可修炼的更高品级功法便自动转修', '木系须有木灵根，不限制技艺与山峰'],
  off: ['保留当前内功，不再自动更换', '仍可在成员面板手动选择内功', '尚无主修者只授予通用吐纳功法'],
};

const MATCHING_CHOICES = [
  [false, '关闭'],
  [true, '开启'],
] as const;

/**
 * The interval comes from the constant in the kinship code, so the text follows when that value
 * changes.
 */
const MATCHING_RULES = [
  '关闭后，弟子不会自行结缘',
  '只能由玩家主动撮合',
  `开启后，每隔${DAO_PARTNER_CHECK_INTERVAL_MONTHS}个月判断一次`,
];

function valueRow<Value>(
  session: SettingsSession,
  choices: readonly (readonly [Value, string])[],
  chosen: Value,
  choose: (value: Value) => unknown,
): Build {
  // The chosen button is found by strict equality, which suits both the strings and the booleans
  // used here. The comparison is made when the row is built.
  const buttons = choices.map(([value, label]) =>
    grow(
      choiceButton(
        label,
        value === chosen,
        session.edit(() => choose(value)),
        { size: 34 },
      ),
    ),
  );
  return slot => row(slot, { gap: 20, padding: { y: 10 } }, buttons);
}

function ruleCard(lines: readonly string[]): Build {
  return slot =>
    card(
      slot,
      { align: 'center', padding: 36, gap: 16 },
      lines.map(line => slot => text(slot, line)),
    );
}

export function gongfaPage(session: SettingsSession): SettingsPage {
  const { draft } = session;
  return {
    title: '功法设置',
    // Reads the draft at every call, so the marked button and the rule card agree with the current
    // priority.
    listItems: () => [
      slot => sectionHeading(slot, '自动更换内功'),
      note('选择全宗成员统一采用的自动转修规则'),
      valueRow(session, GONGFA_CHOICES, draft.gongfaPriority, value => (draft.gongfaPriority = value)),
      ruleCard(GONGFA_RULES[draft.gongfaPriority]),
      note('已开始且符合修炼条件的转修会继续完成'),
      footer({ run: () => session.goBack() }, { name: 'SaveGongfa', run: () => void session.save('gongfa') }),
    ],
  };
}

/** The switch belongs to the dao partners' section, so saving it leaves the draft unsaved. */
export function relationshipPage(session: SettingsSession): SettingsPage {
  // Kept outside listItems, so that the choice survives when the items are listed again.
  let isEnabled = DaoPartnerService.isNaturalMatchingEnabled();
  const save = () => {
    // Stores the choice before closing; the page then has no difference left to report as unsaved.
    DaoPartnerService.setNaturalMatchingEnabled(isEnabled);
    ToastCenter.show(isEnabled ? '弟子自主结缘已开启' : '弟子自主结缘已关闭，仅允许玩家主动撮合');
    session.close();
  };
  return {
    title: '姻缘设置',
    // Compares with the value in force, so switching on and back off again leaves nothing unsaved.
    hasUnsavedChoices: () => isEnabled !== DaoPartnerService.isNaturalMatchingEnabled(),
    listItems: () => [
      slot => sectionHeading(slot, '弟子自主结缘'),
      valueRow(session, MATCHING_CHOICES, isEnabled, value => (isEnabled = value)),
      ruleCard(MATCHING_RULES),
      note('道侣难得，人少的宗门往往数十年才成一对', '想早日有后人，可在成员页“促成道侣”'),
      note('已有道侣关系不受影响', '正在进行的撮合仍会正常结算'),
      footer({ run: () => session.goBack() }, { name: 'SaveRelationship', run: save }),
    ],
  };
}
