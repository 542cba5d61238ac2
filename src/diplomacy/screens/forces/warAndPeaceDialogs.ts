/*
 * Asks the player to confirm a declaration of war or a peace. Both openers build a decision from
 * the current state of the force and pass it to one shared dialog. Only the confirming button runs
 * the action, which goes to the diplomacy service, and whatever text the action returns is shown
 * as a tip. The service can still refuse at that point, so a refusal is an ordinary result with
 * its own text and not an error.
 */
import type { GameNode } from '../../../engine';
import { CONQUEST_REFUSALS } from '../../../expansion/conquest/checkConquest';
import { hasFront } from '../../../expansion/conquest/hasFront';
import {
  buttonRow,
  divider,
  formatDecimal,
  formatNumber,
  formatShort,
  openColumnPopup,
  palette,
  resultTip,
  text,
} from '../../../ui';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { ForceRelationService } from '../../ForceRelationService';
import type { PlayerPeaceOffer } from '../../relations/PeaceOfferRules';
import { WorldNpcWarfareService } from '../../WorldNpcWarfareService';

const NO_FRONT_TEXT = `眼下无地可攻：${CONQUEST_REFUSALS.outOfReach}`;

interface Decision {
  readonly title: string;
  readonly question: string;
  readonly body: string;
  /** Both strengths and the price, unless the body names them. */
  readonly stakes?: string;
  readonly warning: string;
  readonly no: string;
  readonly yes: string;
  readonly isDangerous?: boolean;
  /** Returns what to tell the player. */
  accept(): string;
}

/**
 * The popup is a column of parts in reading order. Without stakes that entry is false instead of a
 * part, so the peace dialog goes straight from body to warning.
 */
function openDecision(owner: GameNode, decision: Decision): void {
  const { title, question, body, stakes, warning, no, yes, isDangerous } = decision;
  const accept = () => {
    // Closing comes first, so the action runs with the dialog gone, and the tip is attached to the
    // owner instead of the popup.
    popup.close();
    resultTip(owner, decision.accept());
  };
  const popup = openColumnPopup({ owner, title, name: 'DiplomacyDecision', width: 900, gap: 24 }, [
    slot => text(slot, question, { style: 'heading', color: palette.cinnabar }),
    divider(),
    slot => text(slot, body, { wrap: true, lineHeight: 52 }),
    !!stakes &&
      (slot => text(slot, stakes, { style: 'label', wrap: true, lineHeight: 52, color: palette.cinnabar })),
    slot => text(slot, warning, { style: 'detail', bold: true, color: palette.ember }),
    slot =>
      buttonRow(slot, [
        { label: no, name: 'Cancel', kind: 'plain', run: () => popup.close() },
        { label: yes, name: 'Confirm', kind: isDangerous ? 'danger' : 'primary', run: accept },
      ]),
  ]);
}

function declareWar({ id, name }: ForceDefinition): string {
  // Read before the declaration: success is reported as the end of the vassalage, so asking
  // afterwards could pick the wrong message.
  const wasOverlord = ForceDiplomacyService.isPlayerOverlord(id);
  // The dialog may have been open for a while, so the declaration itself decides whether war is
  // still possible.
  if (!ForceDiplomacyService.declareWar(id)) return '宣战条件已经变化';
  return `已向${name}宣战，${wasOverlord ? '本宗恢复独立，立即停止上供' : '关系度下降'}`;
}

function describePowers(forceId: string): string {
  const { playerPower, opponentPower } = ForceDiplomacyService.getPowers(forceId);
  return `战力：本宗 ${formatShort(playerPower)}｜对方 ${formatShort(opponentPower)}`;
}

/** Nothing can be lost of the lowest favour. */
function describeFavorLoss(forceId: string): string {
  const favor = ForceRelationService.getPlayerFavor(forceId);
  const remaining = ForceDiplomacyService.getFavorAfterDeclaration(forceId);
  // The text brings its own line break, so an empty result leaves no blank line among the stakes.
  // A favour of 20 that would stay 20 adds nothing.
  return remaining < favor ? `\n关系度将由 ${favor} 降至 ${remaining}` : '';
}

export function openWarDeclarationConfirm(owner: GameNode, force: ForceDefinition): void {
  openDecision(owner, {
    title: '宣 战 确 认',
    question: `是否向「${force.name}」宣战？`,
    body: ForceDiplomacyService.isPlayerOverlord(force.id)
      ? '向宗主宣战，立即解除附庸。\n从此停止上供三成灵石收入。\n成员仍可能在战争中受伤或死亡。'
      : '成员可能在战争中受伤或死亡。\n攻下总驻地，可选择覆灭或附庸。\n结束战争，必须与对方停战议和。',
    stakes:
      describePowers(force.id) +
      describeFavorLoss(force.id) +
      (hasFront(force.id) ? '' : `\n${NO_FRONT_TEXT}`),
    warning: '确认后立即进入战争状态，请谨慎决定',
    no: '暂不宣战',
    yes: '确认宣战',
    isDangerous: true,
    accept: () => declareWar(force),
  });
}

function acceptPeace({ id, name }: ForceDefinition, offer: PlayerPeaceOffer): string {
  const result = ForceDiplomacyService.acceptPlayerPeaceOffer(offer);
  // A refused offer ends here, before any army is called back.
  if (!result.ok) return result.reason;
  // Armies already marching on the player are withdrawn only once the peace stands. Their number
  // goes into the message, and zero leaves that part out.
  const armies = WorldNpcWarfareService.cancelPlayerWarsForPeace(id);
  const payment = offer.lingShiRate > 0 ? `支付${formatNumber(offer.lingShiAmount)}灵石` : '无须支付灵石';
  const withdrawal = armies > 0 ? `，撤回${armies}支来犯军团` : '';
  return `已与${name}议和，${payment}${withdrawal}，停战期${offer.truceMonths}个月`;
}

/** The price is fixed when the dialog opens. */
export function openPeaceNegotiationOffer(owner: GameNode, force: ForceDefinition): void {
  // The same offer object is shown and later accepted, so the player agrees to the figures on the
  // screen.
  const offer = ForceDiplomacyService.createPlayerPeaceOffer(force.id);
  if (!offer) {
    resultTip(owner, '当前已无法向对方提出议和');
    return;
  }
  const { powerRatio, lingShiAmount, currentLingShi, truceMonths } = offer;
  // The rate, not the amount, decides whether the peace costs anything, here as in the message
  // after acceptance.
  const pays = offer.lingShiRate > 0;
  // A ratio that is infinite or not a number, as a division by zero gives, can't be written as a
  // multiple, so words replace it.
  const ratio = Number.isFinite(powerRatio) ? `${formatDecimal(powerRatio)}倍` : '远高于本宗';
  openDecision(owner, {
    title: '停 战 议 和',
    question: `与「${force.name}」议和`,
    body: [
      `${describePowers(force.id)}（${ratio}）`,
      pays
        ? `支付 ${formatNumber(lingShiAmount)} 灵石（现有 ${formatNumber(currentLingShi)}）`
        : '无需支付灵石',
      `停战 ${truceMonths} 个月`,
    ].join('\n'),
    warning: pays ? '确认后扣除灵石并停战' : '确认后双方立即停战',
    no: '拒绝',
    yes: pays ? '支付停战' : '同意停战',
    accept: () => acceptPeace(force, offer),
  });
}
