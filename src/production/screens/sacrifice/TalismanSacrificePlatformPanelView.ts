/*
 * Draws the panel where talismans are burnt for buffs to the whole sect. Each build reads the
 * platform's state anew, and viewSlot reduces a slot to the values that the cards, the selected
 * slot's block and the buff strip share. Choices and starts go back through Platform, whose
 * results decide which toast appears. A running buff locks its slot: the talisman can't be changed
 * and no new sacrifice starts until the months run out.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { type FupuDefinition, getFupuDefinitionByProductId } from '../../../catalogs/recipes/FupuCatalog';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import type { BuildingUpgradeOffer } from '../../../sect/screens/buildingUpgradePopup';
import { costColor, formatNumber, gradeColor, grow, palette, text, toggle } from '../../../ui';
import { getContinuousProductionWaitText } from '../../ContinuousProduction';
import {
  getEffectKind,
  getEffectPercent,
  SACRIFICE_KIND_NAMES,
  SACRIFICE_MONTHS,
  SACRIFICE_PLATFORM_ID,
  type SacrificeEffectKind,
  TALISMANS_PER_SACRIFICE,
} from '../../sacrifice/SacrificeRules';
import { TalismanSacrificePlatformRepository as Platform } from '../../sacrifice/TalismanSacrificePlatformRepository';
import type { SacrificeSlot } from '../../sacrifice/TalismanSacrificePlatformSection';
import { workshopPage } from '../facility/workshopPieces';
import {
  costStrip,
  describeSlotLevels,
  lineButton,
  platformHeader,
  productLine,
  settingRow,
  startButton,
  titledStrip,
  vacantStand,
  valueWithNote,
} from '../platforms/platformPieces';
import { type PlatformCard, platformSlots, selectedSlotCard } from '../platforms/platformSlots';
import { SlotPlatformPanelView } from '../platforms/SlotPlatformPanelView';
import { describeEffect } from './sacrificeTexts';
import { openTalismanPicker } from './talismanPicker';

/** What a slot shows: its running buff, else the buff that its chosen talisman would give. */
interface SlotView {
  readonly slot: Readonly<SacrificeSlot>;
  /**
   * The talisman chosen now. It may differ from the one behind a locked buff, so kind and effect
   * need not match it.
   */
  readonly talisman: FupuDefinition | null;
  readonly kind: SacrificeEffectKind | null;
  /**
   * Null exactly when kind is null; callers then put their own placeholder text.
   */
  readonly effect: string | null;
  /** Above 0 while the buff counts. */
  readonly remainingMonths: number;
}

function viewSlot(slot: Readonly<SacrificeSlot>): SlotView {
  const talisman = getFupuDefinitionByProductId(slot.talismanProductId);
  // A locked kind wins over the chosen talisman's. The percent below switches on the same field,
  // so kind and percent always come from one source and a buff is never shown with another
  // talisman's strength.
  const kind = slot.lockedEffectKind ?? getEffectKind(talisman);
  const percent = slot.lockedEffectKind ? (slot.lockedEffectPercent ?? 0) : getEffectPercent(talisman);
  // Clamped at 0 so that a past expiry doesn't go negative. Expiring at month 30, a slot shows 2
  // in month 28 and 0 from month 30 on. A slot without an expiry also gives 0.
  const remainingMonths = Math.max(0, (slot.expiresAtMonth ?? 0) - GameTimeService.totalMonths);
  return { slot, talisman, kind, effect: kind && describeEffect(kind, percent), remainingMonths };
}

function getArt(kind: SacrificeEffectKind | 'empty'): string {
  return `textures/talisman/sacrifice_slots/talisman_sacrifice_${kind}`;
}

function getEffectColor({ effect, remainingMonths }: SlotView) {
  // Three cases: soft ink for no effect, jade for a buff that counts now, plain ink for one that
  // is merely a prospect or has run out.
  if (!effect) return palette.inkSoft;
  return remainingMonths > 0 ? palette.jade : palette.ink;
}

function describeCard({ kind, effect, remainingMonths }: SlotView, isSelected: boolean): PlatformCard {
  // Used when no buff is running; otherwise the footer gives the months left, on selected and
  // unselected cards alike.
  const idleFooter = isSelected ? '当前祭位' : '选择祭位';
  return {
    title: kind ? `${SACRIFICE_KIND_NAMES[kind]}祭位` : '空置祭位',
    art: kind && getArt(kind),
    effect: effect ?? '选择祭符',
    footer: remainingMonths > 0 ? `剩余${remainingMonths}个月` : idleFooter,
    activeTag: remainingMonths > 0 ? '生效中' : undefined,
  };
}

function describeUpgrade(): BuildingUpgradeOffer {
  return {
    ...describeSlotLevels(SACRIFICE_PLATFORM_ID, ['祭位上限', '祭阶等级', '祭符品阶上限']),
    verb: '扩建',
    note: '扩建完成后提高祭位上限与可使用祭符的最高品阶。',
    noteAtTop: '祭符台已达最高等级，可开启全部祭位并使用仙级祭符。',
    start: Platform.startUpgrade,
  };
}

function setContinuous(on: boolean): void {
  // The toast is skipped when the platform reports false, so it never announces a setting that
  // didn't take.
  if (!Platform.setContinuousSacrifice(on)) return;
  ToastCenter.show(on ? '持续祭祀已开启' : '持续祭祀已关闭，本次效果到期后停止');
}

function startSacrifice(): void {
  // On failure succeededOrToast deals with the message, and the success toast below must not
  // follow it.
  if (!succeededOrToast(Platform.startSelectedSacrifice())) return;
  ToastCenter.show(`祭祀完成，宗门增益持续${SACRIFICE_MONTHS}个月`, true);
}

/** The sacrifice platform: which talismans each slot burns, and the buffs that they give the sect. */
export class TalismanSacrificePlatformPanelView extends SlotPlatformPanelView {
  protected readonly repository = Platform;

  protected override build(): void {
    const { slots } = Platform.getState();
    // indexOf compares references, so getSelectedSlot has to return an element of this same slots
    // array. A copy would give -1, and viewSlot would then receive no slot.
    const selectedIndex = slots.indexOf(Platform.getSelectedSlot());
    const view = viewSlot(slots[selectedIndex]);
    const { talisman } = view;
    const unlockedCount = Platform.getUnlockedSlotCount();
    const facts = [
      `祭符台  Lv.${BuildingRepository.getLevel(SACRIFICE_PLATFORM_ID)}`,
      `祭位  ${unlockedCount}/${unlockedCount}`,
      `祭阶  ${GRADE_NAMES[Platform.getGradeCap()]}`,
    ];
    // Without a talisman the stock counts as 0, which also makes isShort true and colours the cost
    // strip as lacking.
    const stock = talisman ? InventoryRepository.getQuantity(talisman.productId) : 0;
    const isShort = stock < TALISMANS_PER_SACRIFICE;
    // The order matters: with no talisman chosen isShort holds too, so the request to choose one
    // must come first or the button would complain about stock. A running buff outranks both. The
    // text becomes the start button's label, and its callback reaches startSacrifice just when
    // there is no obstacle.
    const obstacle =
      (view.remainingMonths > 0 && '祭祀生效中') || (!talisman && '请选择符箓') || (isShort && '符箓不足');
    workshopPage(this.node, [
      slot => platformHeader(slot, this.node, facts, describeUpgrade(), '升级祭台'),
      slot =>
        platformSlots(slot, {
          panel: this.node,
          buildingId: SACRIFICE_PLATFORM_ID,
          buildingName: '祭符台',
          slotName: '祭位',
          vacantArt: getArt('empty'),
          unlockedCount,
          selectedIndex,
          // Each card gets its own viewSlot, so unselected slots show their own buff and time
          // left. The index is the same one that select uses to find the slot's ID.
          describeCard: index => describeCard(viewSlot(slots[index]), index === selectedIndex),
          select: index => Platform.selectSlot(slots[index].id),
        }),
      grow(slot => this.buildSelectedSlot(slot, view, selectedIndex)),
      slot =>
        titledStrip(slot, '宗门增益', [
          valueWithNote(
            view.effect ?? '尚未选择祭祀符箓',
            `祭祀后持续${SACRIFICE_MONTHS}个月，可与成员单独使用的符箓同时生效`,
            getEffectColor(view),
          ),
        ]),
      slot =>
        costStrip(slot, '所需祭符', talisman?.productId, [
          [`库存 ${formatNumber(stock)} / 消耗 ${TALISMANS_PER_SACRIFICE}`, costColor(!isShort)],
          [`持续时间  ${SACRIFICE_MONTHS}个月`, palette.ink],
        ]),
      startButton(obstacle || '开始祭祀', !obstacle, () => obstacle || startSacrifice()),
    ]);
  }

  private buildSelectedSlot(parent: GameNode, view: SlotView, index: number): void {
    const { slot, talisman, kind, effect, remainingMonths } = view;
    // While this holds, the select button is disabled and its callback also stops before opening
    // the picker.
    const isLive = remainingMonths > 0;
    // A running buff is reported first. Otherwise the slot's waiting text for continuous
    // production is shown, and an empty or absent one falls back to idle.
    const status = isLive
      ? `生效中，剩余${remainingMonths}个月`
      : getContinuousProductionWaitText(slot) || '空闲';
    // Taken from kind, which a locked buff decides, whereas the grade beside it in the subtitle
    // comes from the chosen talisman.
    const typeName = kind ? `${SACRIFICE_KIND_NAMES[kind]}符` : '符箓';
    const chooseCaption = talisman ? '更 换' : '选 择';
    selectedSlotCard(parent, {
      title: `第${index + 1}祭位`,
      art: kind && getArt(kind),
      vacant: vacantStand(getArt('empty'), '尚未选符'),
      subtitle: talisman ? `${GRADE_NAMES[talisman.grade]} · ${typeName}` : '尚未选择祭符',
      subtitleColor: talisman ? gradeColor(talisman.grade) : palette.inkSoft,
      lines: [`当前状态：${status}`, `祭祀时长：${SACRIFICE_MONTHS}个月`],
      controls: [
        parent => text(parent, '持续祭祀', { style: 'detail' }),
        parent => toggle(parent, slot.continuousSacrifice, setContinuous),
      ],
      rows: [
        settingRow('祭祀符箓', [
          ...productLine(talisman?.productId, '尚未选择祭符'),
          lineButton(
            'Select',
            isLive ? '生效中' : chooseCaption,
            !isLive,
            () => isLive || openTalismanPicker(this.node),
          ),
        ]),
        settingRow('祭祀效果', [
          valueWithNote(
            effect ?? '选择祭符后显示宗门效果',
            `消耗同种符箓${TALISMANS_PER_SACRIFICE}张 · 持续${SACRIFICE_MONTHS}个月`,
            getEffectColor(view),
          ),
        ]),
      ],
    });
  }
}
