/*
 * Builds the page on which a preset's autonomous duties and preparations are switched, its teams
 * are recalled and its supplies are reached. showAutonomy reads the preset, derives the texts and
 * hands the finished page to the popup. A switch or duty card passes a partial change back, which
 * is stored at once, and then the whole page is built again from the stored preset. So the page
 * holds no unsaved choices, and its rows can treat the settings they were given as fixed.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { AUTONOMOUS_SAFETY_RATIO } from '../../../expansion/autonomy/WorldAutonomousRules';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import {
  type Build,
  button,
  card,
  column,
  divider,
  grid,
  grow,
  type Item,
  leader,
  onTap,
  palette,
  row,
  type Scroller,
  scrollColumn,
  sinkWhilePressed,
  tag,
  text,
  toggle,
  wash,
} from '../../../ui';
import {
  DEPLOYMENT_DUTIES,
  type DeploymentAutonomySettings,
  type DeploymentDuty,
  type DeploymentPresetView,
} from '../../deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../deployment/DianjiangPlatformRepository';
import { getAutonomyPresentation, recallPresetTeams } from '../../deployment/presetActions';
import { createBatchSupplyEdit } from '../../deployment/supplyPlans';
import { showBatchSupplies } from './batchSupplyPages';
import type { DeploymentPopups } from './DeploymentPopups';
import { backButton, lines, rowGround, seal } from './deploymentPieces';
import { DUTY_NAMES } from './presetTexts';

/**
 * Takes just the settings that differ; showAutonomy merges them into the preset's other settings.
 */
type Change = (change: Partial<DeploymentAutonomySettings>) => void;
type Switch = readonly [key: keyof DeploymentAutonomySettings, title: string, hint: string];

/**
 * A ready-made combination of duties. Duties that aren't listed are switched off when the card is
 * tapped.
 */
interface DutyCard {
  readonly label: string;
  readonly mark: string;
  readonly duties: readonly DeploymentDuty[];
}

const DUTY_CARDS: readonly DutyCard[] = [
  { label: '探索队', mark: '探', duties: ['explore'] },
  { label: '征服队', mark: '征', duties: ['conquer'] },
  { label: '领地防御队', mark: '守', duties: ['defend'] },
  { label: '奇遇队', mark: '遇', duties: ['adventure'] },
  { label: '综合队', mark: '统', duties: DEPLOYMENT_DUTIES },
];

const DUTY_HINTS: Readonly<Record<DeploymentDuty, string>> = {
  explore: '每六个月派一人，在外最多三人',
  conquer: '整队出征，完成后返宗休整六个月',
  defend: '应对兽潮、宗门入侵，优先驰援',
  adventure: '自动赴约洞府；整队最多五人',
};

const PREPARATIONS: readonly Switch[] = [
  ['autoResolveAdventure', '自动处理争夺', '开启：安全应战或避让；关闭：等待决定'],
  ['useFormation', '使用编队战阵', '出征消耗指定阵盘，缺货时等待'],
  ['waitForSupplies', '等待专属补给', '指定物品缺货时，暂缓出征'],
];

const SCROLL_SECONDS = 0.2;

/**
 * A missing or empty remark becomes false, which drops the item from the row.
 */
function heading(title: string, remark?: string): Build {
  return parent =>
    row(parent, { gap: 16, padding: { top: 14 } }, [
      slot => text(slot, title, { style: 'label', color: palette.accent }),
      leader(),
      !!remark && (slot => text(slot, remark, { style: 'caption' })),
    ]);
}

function switchRow([key, title, hint]: Switch, autonomy: DeploymentAutonomySettings, change: Change): Build {
  const isOn = autonomy[key];
  return parent =>
    row(parent, { height: 112, padding: { x: 24 }, gap: 16, background: rowGround(isOn) }, [
      lines(
        slot => text(slot, title, { style: 'label' }),
        slot => text(slot, hint, { style: 'caption' }),
      ),
      slot =>
        text(slot, isOn ? '开启' : '关闭', { style: 'detail', color: isOn ? palette.jade : palette.inkSoft }),
      slot => {
        // The key in the name tells the toggles of the page apart, as in Toggle_enabled.
        toggle(slot, isOn, on => change({ [key]: on })).node.name = `Toggle_${key}`;
      },
    ]);
}

function dutyCard(
  { label, mark, duties }: DutyCard,
  autonomy: DeploymentAutonomySettings,
  change: Change,
): Build {
  // Names all four duties, so a tap replaces the former combination: 探索队 gives explore true and
  // conquer, defend and adventure false. Settings that aren't duties don't occur here and stay as
  // they are.
  const switches = Object.fromEntries(DEPLOYMENT_DUTIES.map(duty => [duty, duties.includes(duty)]));
  // The match has to be exact. With explore and defend on, no card is lit; with all four on, 综合队
  // is lit and the single duties are not.
  const isChosen = DEPLOYMENT_DUTIES.every(duty => autonomy[duty] === switches[duty]);
  const background = isChosen ? wash(palette.jadeDeep, 1, 14) : rowGround(false);
  return parent => {
    const node = row(parent, { name: 'DutyCard', height: 96, padding: { x: 20 }, gap: 18, background }, [
      slot => seal(slot, mark, 30, isChosen ? palette.cinnabar : palette.gold),
      slot => text(slot, label, { style: 'label', color: isChosen ? palette.paper : palette.ink }),
    ]);
    onTap(node, () => change(switches));
    sinkWhilePressed(node);
  };
}

/**
 * The duties appear twice, as cards for common combinations and as single switches. Both read the
 * same settings, so a change by one shows in the other after the rebuild.
 */
function listSettings(autonomy: DeploymentAutonomySettings, change: Change): Item[] {
  const toRow = (each: Switch) => switchRow(each, autonomy, change);
  const dutyCards = DUTY_CARDS.map(each => dutyCard(each, autonomy, change));
  return [
    toRow(['enabled', '自主行动', autonomy.enabled ? '按下方职责自动派遣' : '开启后，编队才会自动出发']),
    heading('编队职责', '选专职，或自由组合'),
    slot => grid(slot, { columns: 2, gap: 12 }, dutyCards),
    ...DEPLOYMENT_DUTIES.map(duty => toRow([duty, DUTY_NAMES[duty], DUTY_HINTS[duty]])),
    heading('出征准备'),
    ...PREPARATIONS.map(toRow),
  ];
}

/**
 * The reasons come last because a tap on the status scrolls to the end of the list. Without
 * reasons, both their heading and their card are dropped.
 */
function listNotes(rules: string, defenceDetails: readonly string[]): Item[] {
  const paragraph =
    (value: string, color: number): Build =>
    slot =>
      text(slot, value, { style: 'detail', wrap: true, lineHeight: 42, color });
  return [
    slot =>
      card(slot, {}, [
        paragraph(rules, palette.inkSoft),
        paragraph(`出战门槛：总战力≥敌方${AUTONOMOUS_SAFETY_RATIO}倍，最强者不弱`, palette.accent),
      ]),
    defenceDetails.length > 0 && heading('自动防御未出战原因'),
    defenceDetails.length > 0 &&
      (slot => card(slot, {}, [paragraph(defenceDetails.join('\n'), palette.cinnabar)])),
  ];
}

function supplyLine(preset: DeploymentPresetView): Build {
  // Stops at the first member in the preset's order who lacks something, so the line names one
  // shortage even if several members have one.
  const shortage = DianjiangPlatformRepository.getMembers(preset)
    .map(MemberLoadoutService.getDeploymentSupplyShortage)
    .find(each => each !== null);
  const color = shortage ? palette.cinnabar : palette.inkSoft;
  return slot => text(slot, shortage ?? '专属补给已齐备', { style: 'detail', color });
}

/**
 * A recall can succeed in part: the toast then gives the number of recalled teams, followed by the
 * last refusal.
 */
function recallAll(presetId: string): void {
  const result = recallPresetTeams(presetId);
  if (!succeededOrToast(result)) return;
  const { recalledCount, lastRefusal } = result.value;
  ToastCenter.show(`已召回 ${recalledCount} 支在外队伍${lastRefusal ? `；${lastRefusal}` : ''}`);
}

/** The page on which a preset gets its duties. It closes when the player acts on a preset that is gone. */
export function showAutonomy(popups: DeploymentPopups, presetId: string): void {
  const preset = DianjiangPlatformRepository.getPreset(presetId);
  if (!preset) {
    popups.closePopup();
    return;
  }
  const { task, status, rules } = getAutonomyPresentation(preset);
  // The status may have several lines. '自动防御暂缓：总战力不足\n本队 10' gives the first part as the status
  // line and ['本队 10'] as the details; a status of one line gives no details.
  const [statusLine, ...defenceDetails] = status.split('\n');
  // Looks for the preset first, so that a refresh from the running game leaves the page standing
  // when the preset is gone. Calling showAutonomy directly would close the popup.
  const refresh = () => DianjiangPlatformRepository.getPreset(presetId) && showAutonomy(popups, presetId);
  // The handlers hold the preset as it was when the page was drawn. Showing the page again gives
  // them the new settings, so the next change isn't merged into old ones.
  const change: Change = switches => {
    DianjiangPlatformRepository.setAutonomy(presetId, { ...preset.autonomy, ...switches });
    showAutonomy(popups, presetId);
  };
  // The page is refreshed after a refused recall as well, since the teams may no longer be as
  // shown.
  const recall = () => {
    recallAll(presetId);
    refresh();
  };
  // Each visit starts a new edit with the whole team as its range.
  const openSupplies = () => showBatchSupplies(popups, createBatchSupplyEdit(presetId, preset.memberIds));
  // Assigned while the page is being built, after the status text above it. The status reads it
  // only when tapped, by which time the list exists.
  let list: Scroller;
  const statusText: Build = slot => {
    // A task still running keeps the status lit even after autonomy was switched off.
    const color = preset.autonomy.enabled || task ? palette.jade : palette.inkSoft;
    const { node } = text(slot, statusLine, { name: 'Status', style: 'label', color, wrap: true });
    const showDetails = () => list.view.scrollTo(list.view.getMaxOffset(), SCROLL_SECONDS);
    if (defenceDetails.length > 0) onTap(node, showDetails);
  };
  const footnote =
    defenceDetails.length > 0 ? '点击顶部状态查看未出战原因与战力数值' : '上下滑动查看职责与出征准备';
  popups.showPage({
    name: 'AutonomyPage',
    title: '自主行动',
    refresh,
    items: [
      slot =>
        column(slot, { height: 0, gap: 10, align: 'start' }, [
          statusText,
          slot =>
            row(slot, { gap: 20 }, [lines(supplyLine(preset)), slot => tag(slot, preset.name, palette.bark)]),
        ]),
      divider(),
      grow(slot => {
        // The name AutonomyPage is the same at every rebuild, which lets this list keep its scroll
        // position.
        list = scrollColumn(slot, { gap: 12, padding: { y: 4 }, align: 'start' }, [
          ...listSettings(preset.autonomy, change),
          ...listNotes(rules, defenceDetails),
        ]);
      }),
      divider(),
      slot => text(slot, footnote, { style: 'caption' }),
      slot =>
        row(slot, { gap: 20 }, [
          grow(slot => button(slot, '整队补给', openSupplies), 3),
          grow(
            slot =>
              button(slot, task ? '全部召回' : '暂无行动', recall, {
                kind: task ? 'danger' : 'plain',
                enabled: task !== null,
              }),
            2,
          ),
        ]),
      backButton('‹  返回编队', () => popups.closePopup()),
    ],
  });
}
