/*
 * Supplies the pieces from which envoy notices are built, and sends the player's answer to
 * `DiplomaticAffairService`. `OfferSelection` holds the choice of goods and `offerRows` draws it;
 * a tap changes the selection, whose callback lets the owner of the screen draw the rows again.
 * `answerRequest` reads the same selection, so what is marked on the screen is what gets bought.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  column,
  fixed,
  formatNumber,
  formatShort,
  gradeColor,
  grow,
  onTap,
  palette,
  pickerRowGround,
  row,
  type SizedItem,
  selectionMark,
  tag,
  text,
} from '../../../ui';
import type { DiplomaticRequest } from '../../trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../trade/DiplomaticAffairService';
import {
  getMerchantTradeLineGrade,
  getMerchantTradeLineGradeName,
  isOwnedRecipe,
  isUselessLine,
} from '../../trade/merchantOffers';
import type { MerchantOfferLine } from '../../trade/TradeAgreement';
import { describeGoodsEffect, sumLines } from '../../trade/tradeGoods';
import type { EnvoyProfile } from '../EnvoyProfile';

const LONGEST_EFFECT = 38;

/**
 * Merchant offers have no entry, since their label depends on the selection; callers must handle
 * that kind before they look one up.
 */
export const ACCEPT_LABELS = { visit: '正式接见', gift: '赠送灵石', trade: '接受贸易' };

export function describeEnvoySkills({ spiritRootName, externalAffairs, combatPower }: EnvoyProfile): string {
  return `${spiritRootName} · 外务 ${externalAffairs} · 战力 ${formatShort(combatPower)}`;
}

/** A portrait with lines of text beside it. */
export function envoyRow(
  parent: GameNode,
  envoy: EnvoyProfile,
  diameter: number,
  lines: readonly SizedItem['build'][],
): GameNode {
  return row(parent, { name: 'Envoy', gap: 22 }, [
    fixed(diameter, slot => memberPortrait(slot, envoy.member, diameter)),
    grow(slot => column(slot, { height: 0, gap: 4, align: 'start' }, lines)),
  ]);
}

/** Whether the sect gets anything new and useful from the line. */
function isWorthBuying(line: MerchantOfferLine): boolean {
  return !isOwnedRecipe(line) && !isUselessLine(line);
}

/** Which lines of a merchant's offer the player wants. Until they are tapped, these are the ones worth buying. */
export class OfferSelection {
  readonly lines: readonly MerchantOfferLine[];
  /**
   * Holds explicit choices by line index. A missing entry means untouched, which differs from a
   * stored `false`.
   */
  private readonly choices = new Map<number, boolean>();

  constructor(
    request: DiplomaticRequest,
    private readonly onChanged: () => void,
  ) {
    this.lines = request.merchantOfferLines ?? [];
  }

  get indices(): number[] {
    return [...this.lines.keys()].filter(
      index => this.choices.get(index) ?? isWorthBuying(this.lines[index]),
    );
  }

  get isComplete(): boolean {
    // An empty offer is never complete, or the button would offer to clear nothing.
    return this.lines.length > 0 && this.indices.length === this.lines.length;
  }

  get price(): string {
    return formatShort(sumLines(this.indices.map(index => this.lines[index])));
  }

  get toggleAllLabel(): string {
    return this.isComplete ? '清空选择' : '选择全部';
  }

  toggle(index: number): void {
    // Turns round what is shown, not what is stored, so the first tap on a line that was chosen by
    // default drops it.
    this.choices.set(index, !this.indices.includes(index));
    this.onChanged();
  }

  toggleAll(): void {
    // Must be read before the loop. When a full selection is cleared, the first stored `false`
    // already makes `isComplete` false, and the following lines would be chosen again.
    const isWanted = !this.isComplete;
    for (const index of this.lines.keys()) this.choices.set(index, isWanted);
    this.onChanged();
  }
}

function describeEffect({ source, itemId }: MerchantOfferLine): string {
  return describeGoodsEffect(itemId, source === 'scripture', LONGEST_EFFECT);
}

/** One row for each line of the offer; a tap chooses or drops it. */
export function offerRows(selection: OfferSelection, { withEffect = false } = {}): SizedItem[] {
  return selection.lines.map((line, index) => {
    const isChosen = selection.indices.includes(index);
    const color = isChosen ? palette.ink : palette.inkSoft;
    const name = `【${getMerchantTradeLineGradeName(line)}】${line.itemName} ×${formatNumber(line.quantity)}`;
    const goods = (parent: GameNode) =>
      column(parent, { height: 0, gap: 4, align: 'start' }, [
        slot =>
          row(slot, { gap: 16 }, [
            grow(slot =>
              text(slot, name, { style: 'label', color: gradeColor(getMerchantTradeLineGrade(line)) }),
            ),
            isOwnedRecipe(line) && (slot => tag(slot, '本宗已有')),
            slot => text(slot, `${formatShort(sumLines([line]))} 灵石`, { style: 'label', color }),
          ]),
        withEffect &&
          (slot =>
            text(slot, describeEffect(line), {
              style: 'caption',
              wrap: true,
              color: isChosen ? palette.ink : color,
            })),
      ]);
    // The height depends on `withEffect` alone, never on the choice, so a tap that rebuilds the
    // rows leaves the height of the card as it was.
    return fixed(withEffect ? 136 : 80, slot => {
      const style = {
        name: `OfferLine_${index}`,
        padding: { x: 22 },
        gap: 16,
        background: pickerRowGround(isChosen, false),
      };
      onTap(row(slot, style, [slot => selectionMark(slot, isChosen), grow(goods)]), () =>
        selection.toggle(index),
      );
    });
  });
}

/** Answers a request and tells the outcome in a toast. `done` words an answer that is not a purchase. */
export function answerRequest(
  request: DiplomaticRequest,
  answer: 'accept' | 'decline',
  done: string,
  selection?: OfferSelection,
): void {
  // Without a selection the indices are undefined, which buys the whole offer, whereas an empty
  // list is refused.
  const result =
    answer === 'accept'
      ? DiplomaticAffairService.acceptRequest(request.id, selection?.indices)
      : DiplomaticAffairService.declineRequest(request.id);
  if (!succeededOrToast(result, { highlight: true })) return;
  const { relationDelta, purchasedLineCount, lingShiSpent } = result.value;
  const outcome =
    purchasedLineCount > 0
      ? `已购入 ${purchasedLineCount} 项货物，支出 ${formatNumber(lingShiSpent)} 灵石`
      : done;
  // A change of 3 is shown as +3 and one of -2 as -2, since a negative number brings its own sign.
  // No change is left out of the toast.
  ToastCenter.show(
    relationDelta === 0 ? outcome : `${outcome}，关系 ${relationDelta > 0 ? '+' : ''}${relationDelta}`,
  );
}
