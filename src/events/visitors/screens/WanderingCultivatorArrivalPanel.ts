/*
 * Builds the popup in which the player examines a wandering cultivator and accepts, declines or
 * postpones. The opening function looks the arrival up by id, lays out the sections from its
 * profile in a scrolling column, and puts the three answers in a row beneath. Answers go through
 * the arrival service, and afterwards the popup asks that service whether the arrival still exists
 * to decide if it should close.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { toWholeNumber } from '../../../base/rounding';
import { getGongfaDefinition } from '../../../catalogs/gongfa/GongfaCatalog';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { computePromisedLingShi } from '../../../members/cultivation/CultivationRationTable';
import { getSpiritRootById, SPIRIT_ROOT_GRADE_NAMES } from '../../../members/cultivation/SpiritRootTable';
import { getCommonStatLabel } from '../../../members/DiscipleLabels';
import type { DiscipleRecord, TalentSlot } from '../../../members/DiscipleRecord';
import {
  CULTIVATION_CORE_KEYS,
  DISCIPLE_GENDER_NAMES,
  DISCIPLE_SKILL_LIST,
  getRealmName,
} from '../../../members/DiscipleTypes';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { openTalentTip } from '../../../members/screens/talentPill';
import {
  CULTIVATION_ATTRIBUTE_NAMES,
  type CultivationAttribute,
} from '../../../members/stats/DiscipleAttributeRules';
import { getEffectiveDiscipleSkills } from '../../../members/stats/DiscipleEffectiveStats';
import { getTalentDefinition } from '../../../members/talents/TalentCatalog';
import {
  buttonRow,
  card,
  column,
  fixed,
  formatNumber,
  gradeColor,
  grid,
  grow,
  type Item,
  leader,
  onTap,
  Popup,
  palette,
  progressBar,
  row,
  scrollColumn,
  shape,
  text,
} from '../../../ui';
import {
  WANDERER_GONE,
  WanderingCultivatorArrivalService as Wanderers,
} from '../WanderingCultivatorArrivalService';

const NAME = 'WanderingCultivatorArrivalPanel';
const PORTRAIT_SIZE = 236;

/**
 * Portrait on the left, name and facts on the right. A missing loyalty is shown as 60, the same
 * default that the affairs list uses, so both places agree. An unknown spirit root or main gongfa
 * gets a fallback text.
 */
function overview(parent: GameNode, profile: DiscipleRecord): void {
  const { name, gender, age, realm, cultivation, loyalty = 60, realmCeiling } = profile;
  const root = getSpiritRootById(profile.spiritRootId);
  const gongfa = getGongfaDefinition(profile.currentGongfaId);
  const lines = [
    `${DISCIPLE_GENDER_NAMES[gender]} · ${age}岁 · ${getRealmName(realm)}`,
    `修为 ${Math.floor(cultivation)}% · 归属度 ${loyalty}`,
    `境界上限：${getRealmName(realmCeiling)}`,
    `灵根：${root ? `${root.name} · ${SPIRIT_ROOT_GRADE_NAMES[root.grade]}` : '未知 · 未知'}`,
    `主修：${gongfa ? `${gongfa.name} · ${GRADE_NAMES[gongfa.grade]}` : '无'}`,
  ];
  row(parent, { gap: 28 }, [
    fixed(PORTRAIT_SIZE, slot => memberPortrait(slot, profile, PORTRAIT_SIZE)),
    grow(slot =>
      column(slot, { align: 'start', gap: 6 }, [
        slot => text(slot, name, { style: 'title' }),
        ...lines.map(
          (line): Item =>
            slot =>
              text(slot, line, { style: 'detail' }),
        ),
      ]),
    ),
  ]);
}

/**
 * The Key parameter ties the keys to the record, so one grid serves both the core attributes, read
 * straight from the profile, and the skills, read from a separately computed record.
 */
function attributeGrid<Key extends CultivationAttribute>(
  parent: GameNode,
  keys: readonly Key[],
  values: Readonly<Record<Key, number>>,
): void {
  const cells = keys.map(key => (slot: GameNode) => {
    // Rounded once, so that the number, its label and the bar all rest on the same value. The bar
    // is full at 100: a value of 130 is still written as 130, but its share is held at 1.
    const value = toWholeNumber(values[key]);
    column(slot, { gap: 6 }, [
      slot =>
        row(slot, { justify: 'between' }, [
          slot => text(slot, CULTIVATION_ATTRIBUTE_NAMES[key], { style: 'label' }),
          slot => text(slot, `${value} · ${getCommonStatLabel(value)}`, { style: 'detail' }),
        ]),
      slot => progressBar(slot, Math.min(1, value / 100), { height: 16 }),
    ]);
  });
  grid(parent, { columns: 2, gap: 44, rowGap: 16 }, cells);
}

/**
 * The looked-up name decides how the slot looks. With a name it shows title, grade and colour;
 * without one it counts as not awakened and shows its slot number instead of a grade.
 */
function talentRow(parent: GameNode, talent: TalentSlot, owner: GameNode): void {
  const { grade } = talent;
  const name = getTalentDefinition(talent.talentId)?.name;
  // A named talent without a grade keeps the faint ink colour, and the next line gives it the text
  // for an unknown grade.
  const color = name && grade ? gradeColor(grade) : palette.inkFaint;
  const gradeName = (grade && GRADE_NAMES[grade]) || '未知';
  const node = row(parent, { height: 60, gap: 16 }, [
    fixed(36, slot => shape(slot, drawing => drawing.circle(0, 0, 14).fill(color).stroke(palette.gold, 3))),
    slot => text(slot, name ? `《${name}》` : '尚未觉醒', { color: name ? palette.ink : palette.inkSoft }),
    leader(),
    slot =>
      text(slot, name ? gradeName : `第 ${talent.slot} 槽`, {
        style: 'detail',
        color: name ? color : palette.inkSoft,
      }),
  ]);
  // The tip is attached to the owner passed in, here the popup's root, rather than to this row.
  if (name) onTap(node, () => openTalentTip(owner, talent));
}

function listSections(profile: DiscipleRecord, owner: GameNode): Item[] {
  const talents = profile.talents.map(
    (talent): Item =>
      slot =>
        talentRow(slot, talent, owner),
  );
  // Effective skills are computed from the profile, while the core attributes below are read from
  // it unchanged.
  const skills = getEffectiveDiscipleSkills(profile);
  return [
    slot => card(slot, { title: '人物概览' }, [slot => overview(slot, profile)]),
    slot => card(slot, { title: '修行根基' }, [slot => attributeGrid(slot, CULTIVATION_CORE_KEYS, profile)]),
    slot => card(slot, { title: '技艺倾向' }, [slot => attributeGrid(slot, DISCIPLE_SKILL_LIST, skills)]),
    slot => card(slot, { title: '天赋' }, talents),
    slot => text(slot, '—— 人物资料已全部查验 ——', { style: 'caption' }),
  ];
}

/** Shows who asks to join, and takes the player's answer. It closes with `owner`. */
export function openWanderingCultivatorArrivalPanel(owner: GameNode, arrivalId: string): void {
  // The id may outlive the arrival, for example when the visitor leaves before the player taps, so
  // this is checked before a popup is made.
  const arrival = Wanderers.getById(arrivalId);
  if (!arrival) {
    ToastCenter.show(WANDERER_GONE, true);
    return;
  }
  const pause = () => GameTimeService.acquirePause(NAME);
  const popup = new Popup({
    owner,
    pause,
    title: '散 修 来 投',
    ground: 'page',
    width: 940,
    height: 1760,
  }).open();
  popup.body.name = NAME;
  // Returns the handler for a button, so accept and decline share one path. On success the
  // result's value is the text put into the toast, and on refusal its reason is shown.
  const decide = (answer: 'accept' | 'decline') => () => {
    const result = Wanderers[answer](arrivalId);
    if (!result.ok) ToastCenter.show(result.reason, true);
    else
      ToastCenter.show(answer === 'accept' ? `${result.value}已收入门下` : `已婉言谢绝${result.value}的来投`);
    // Asks the service instead of looking at the result. A refusal that leaves the arrival
    // pending, such as a full sect, keeps the popup open for another try, while a visitor who has
    // left meanwhile closes it.
    if (!Wanderers.getById(arrivalId)) popup.close();
  };
  // Changes nothing in the service, so the arrival stays pending until it is answered or expires.
  const defer = () => {
    ToastCenter.show('来投散修仍在事务中等候，可在离开前再作决定');
    popup.close();
  };
  const monthlyPay = computePromisedLingShi(arrival.profile.identity, arrival.profile.realm);
  // Worked out once at opening: an arrival that expires in month 18, opened in month 15, shows 3.
  const months = arrival.expiresAtMonth - GameTimeService.totalMonths;
  column(popup.content, { gap: 16 }, [
    grow(slot => scrollColumn(slot, { gap: 18 }, listSections(arrival.profile, popup.root))),
    slot => text(slot, `上下滑动查看资料 · 还会停留约 ${months} 个月`, { style: 'caption' }),
    slot =>
      buttonRow(slot, [
        { label: '婉言谢绝', kind: 'plain', run: decide('decline') },
        { label: '稍后处理', kind: 'plain', run: defer },
        { label: '收入门下', note: `月俸 ${formatNumber(monthlyPay)} 灵石`, run: decide('accept') },
      ]),
  ]);
}
