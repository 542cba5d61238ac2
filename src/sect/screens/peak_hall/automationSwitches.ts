/*
 * Draws the row of automation switches in a peak's hall and carries out what a press does.
 * Planting and the steward are described as Automation records, which share one path: ask if
 * switching on, store, toast, refresh. Automatic crafting has more to choose, so its switch opens
 * a dialog that does its own storing.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { HerbGardenRepository } from '../../../production/herbs/HerbGardenRepository';
import { PeakAutoCraftService } from '../../../production/PeakAutoCraftService';
import { button, confirm, fixed, type Item, markOutline, row } from '../../../ui';
import { PeakStewardService } from '../../peaks/PeakStewardService';
import { openAutoCraftDialog } from './autoCraftDialog';
import type { PeakHall } from './PeakHall';
import { isQuestAt } from './questGuidance';

const SWITCH_WIDTH = 242;

interface Automation {
  /** The switch's node name, by which the main quest's guide finds it. */
  readonly name: string;
  readonly caption: string;
  /**
   * The state when the row was drawn. flip stores the opposite of this value and does not read the
   * setting again, even after waiting for the answer.
   */
  readonly isOn: boolean;
  /** The main quest asks for this switch. */
  readonly isMarked?: boolean;
  /** Returns false when there is no game to store the setting in. */
  store(isOn: boolean): boolean;
  /**
   * Takes the new state and is called only after store has accepted it.
   */
  describeChange(isOn: boolean): string;
  readonly explanation: string;
}

function describeSteward(hall: PeakHall): Automation {
  const { peak, peakName } = hall;
  return {
    name: 'AutoSwitch',
    caption: '峰主托管',
    isOn: PeakStewardService.isEnabled(peak),
    isMarked: isQuestAt('enable_peak_steward', hall),
    store: isOn => PeakStewardService.setEnabled(peak, isOn),
    describeChange: isOn => {
      // Switching on works without a master too; the message then says that it takes effect once
      // one is in office.
      if (!isOn) return `${peakName}峰主托管已关闭`;
      return DiscipleRepository.getPeakMaster(peak)
        ? `${peakName}峰主已接管主峰弟子分封`
        : `${peakName}托管已开启，待峰主到任后生效`;
    },
    explanation: `开启后，峰主会自动把适合${peakName}的主峰弟子编入本峰。\n\n不会调动其他峰弟子，也不会改变弟子身份。`,
  };
}

function describePlanting(): Automation {
  return {
    name: 'AutoPlantSwitch',
    caption: '自动种植',
    isOn: HerbGardenRepository.isAutomaticPlantingEnabled(),
    store: isOn => HerbGardenRepository.setAutomaticPlanting(isOn),
    describeChange: isOn => (isOn ? '丹峰已开启自动种植' : '丹峰已关闭自动种植'),
    explanation:
      '开启后，空闲药田会随机选择当前可培育的草药，自动安排丹峰成员并消耗1份种源。\n\n药田品级、成员药道或种源不足时不会开种。',
  };
}

/** Only switching on asks first. */
async function flip(hall: PeakHall, automation: Automation): Promise<void> {
  const { caption, explanation, isOn } = automation;
  // Spaces out the title: '峰主托管' becomes '峰 主 托 管'.
  const title = [...caption].join(' ');
  const question = { owner: hall.panel, title, text: explanation, no: '暂不开启', yes: '确认开启' };
  // Declining ends here, with nothing stored, toasted or redrawn. Switching off skips the question
  // because isOn is already true.
  if (!isOn && !(await confirm(question))) return;
  if (automation.store(!isOn)) ToastCenter.show(automation.describeChange(!isOn));
  else ToastCenter.show(`当前没有可用存档，无法保存${caption}设置`, true);
  // Redraws after a refused save as well, so the button shows the stored state.
  hall.refresh();
}

/**
 * Takes just the four drawn fields, so the crafting switch can use it without a store or
 * describeChange of its own.
 */
function switchButton(
  { name, caption, isOn, isMarked }: Pick<Automation, 'name' | 'caption' | 'isOn' | 'isMarked'>,
  onTap: () => void,
): Item {
  const style = { name, isChosen: isOn, size: 27 } as const;
  return fixed(SWITCH_WIDTH, slot => {
    const { node } = button(slot, `${caption} · ${isOn ? '开' : '关'}`, onTap, style);
    if (isMarked) markOutline(node);
  });
}

export function automationSwitches(parent: GameNode, hall: PeakHall): void {
  const { peak } = hall;
  const plainSwitch = (automation: Automation) => switchButton(automation, () => void flip(hall, automation));
  // Planting appears in the 'dan' hall alone, and the steward in each hall. The isSupportedPeak
  // test also narrows the peak to the type that openAutoCraftDialog accepts.
  row(parent, { gap: 14, justify: 'end' }, [
    peak === 'dan' && plainSwitch(describePlanting()),
    PeakAutoCraftService.isSupportedPeak(peak) &&
      switchButton(
        { name: 'AutoCraftSwitch', caption: '自动炼制', isOn: PeakAutoCraftService.isEnabled(peak) },
        () => openAutoCraftDialog(hall, peak),
      ),
    plainSwitch(describeSteward(hall)),
  ]);
}
