/*
 * Explains in a popup what the selected slot of a facility is likely to yield and how its member's
 * skill grows. The screen's outlook supplies either a message, which ends as a toast, or the
 * figures for the sheet. The sheet is laid out first and the popup is then sized to it; the
 * smaller learning tip, opened from the rate line, uses the same path.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameNode } from '../../../engine';
import { DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import {
  column,
  divider,
  factRow,
  factTable,
  getPopupContentWidth,
  getPopupSizeFor,
  type Item,
  onTap,
  Popup,
  type PopupStyle,
  palette,
  progressBar,
  type StackStyle,
  sectionHeading,
  text,
} from '../../../ui';
import type { Facility } from '../../facility/Facility';
import type { SlotView } from '../facility/SlotView';

const WIDTH = 920;

export const LEARNING_VALUE_RULE = '学习值不含百年师授；每高出要求1点，收益减1%。';

/**
 * The default rules, put together from the facility's craft: the first line depends on its skill,
 * the last on whether the craft can fail.
 */
function listLearningRules({ description: { craft } }: Facility): string[] {
  return [
    craft.skill === 'yaodao'
      ? '升级需求计入功法加成；满后基础技艺 +1，余量保留。'
      : '需修对应功法；按实际技艺计算需求，满后基础技艺 +1。',
    LEARNING_VALUE_RULE,
    craft.canFail
      ? '每生产月基础14；失败减半，多产不翻倍，等待不计入。'
      : '每生产月基础14，完工结算；多产不翻倍，等待不计入。',
  ];
}

/** Opens a popup that is as high as its items. */
function openSheet(
  name: string,
  style: Pick<PopupStyle, 'owner' | 'title'>,
  stack: StackStyle,
  items: readonly Item[],
): Popup {
  // The items are laid out in a loose node at the popup's content width, because wrapped text has
  // its height only once the width is known. The finished sheet then moves into the popup, which
  // must have the same width.
  const sheet = column(new GameNode(), { ...stack, width: getPopupContentWidth(WIDTH) }, items);
  const popup = new Popup({ ...style, width: WIDTH, ...getPopupSizeFor(sheet.height) });
  popup.body.name = name;
  popup.content.addChild(sheet);
  return popup.open();
}

function openLearningTip(owner: GameNode, details: string): void {
  // Each line of the details becomes a text of its own, so the gap of the stack separates them.
  openSheet(
    'InitialSkillLearningTip',
    { owner, title: '初始技艺与学习速度' },
    { gap: 24, padding: { y: 16 }, align: 'start' },
    details.split('\n').map(line => slot => text(slot, line, { style: 'detail', wrap: true })),
  );
}

function proficiencyDetails(parent: GameNode, { facility, slot }: SlotView, rules: readonly string[]): void {
  const { progressText, ratio, gainText, rateText, learning } = facility.getProficiencyView(slot);
  // The tag is added only if the rate text doesn't contain it yet, so it never appears twice.
  const rate = learning && !rateText.includes(learning.tag) ? `${rateText} · ${learning.tag} ⓘ` : rateText;
  const rateLine = (place: GameNode) => {
    const { node } = text(place, rate, {
      name: 'LearningRate',
      style: 'caption',
      color: palette.accent,
      wrap: true,
    });
    // The tap depends on the learning details alone, so it also works when the tag and its sign
    // were not added.
    if (learning) onTap(node, () => openLearningTip(parent, learning.details));
  };
  column(parent, { name: 'Proficiency', gap: 12 }, [
    place => sectionHeading(place, `${DISCIPLE_SKILL_NAMES[facility.description.craft.skill]}成长`),
    place => text(place, progressText, { style: 'label' }),
    place => progressBar(place, ratio, { width: place.width - 120 }),
    place => text(place, gainText, { style: 'detail', color: palette.jade }),
    rateLine,
    place => text(place, rules.join('\n'), { style: 'caption', wrap: true, lineHeight: 36 }),
  ]);
}

/** Explains the selected slot's success chance, quality or harvest, and what its member learns. */
export function openOutlookDetails(view: SlotView): void {
  const details = view.screen.outlook.getDetails(view);
  // A plain string means that there are no figures to show: the player gets it as a toast and no
  // popup opens.
  if (typeof details === 'string') {
    ToastCenter.show(details);
    return;
  }
  // The default rules apply only when the outlook leaves them undefined; an empty list stays
  // empty.
  const { title, factors, total, note, learningRules = listLearningRules(view.facility) } = details;
  openSheet('OutlookPopup', { owner: view.panel, title }, { gap: 16 }, [
    slot => factTable(slot, factors),
    divider(),
    slot => factRow(slot, { ...total, color: palette.cinnabar }),
    note !== '' && (slot => text(slot, note, { style: 'caption', wrap: true })),
    divider(),
    slot => proficiencyDetails(slot, view, learningRules),
  ]);
}
