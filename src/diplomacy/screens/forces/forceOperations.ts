/*
 * Turns a force's standing into groups of buttons for what the sect can do about it.
 * listOperations gives each operation a label and either a refusal or null, and operationButton
 * then decides whether a tap explains or acts. The refusals are worked out while the buttons are
 * built, so they are only as fresh as the last redraw, and the screens must redraw when relations
 * change. Dialogs, panels and results go to `screen`, while refusals appear at the tapped button.
 */
import type { GameNode } from '../../../engine';
import { MerchantSpotTradeService } from '../../../events/trade/MerchantSpotTradeService';
import { MerchantSpotTradePanel } from '../../../events/trade/screens/MerchantSpotTradePanel';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { DiplomacyAction } from '../../../tasks/TaskEntry';
import { button, grid, grow, resultTip, row, TEXT_STYLES, text, tip } from '../../../ui';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { ForceDiplomacyDispatchPanel } from '../dispatch/ForceDiplomacyDispatchPanel';
import type { ForceStanding } from './ForceStanding';
import { openMemberList } from './forceMemberList';
import { openPeaceNegotiationOffer, openWarDeclarationConfirm } from './warAndPeaceDialogs';

/**
 * A null refusal is what enables the button, so such an operation needs a `run`.
 */
interface Operation {
  readonly key: string;
  readonly label: string;
  /** Why it can't be done now. The button is dimmed and answers a tap with this. */
  readonly refusal: string | null;
  readonly isHarmful?: boolean;
  /** Missing where nothing is open yet; there is always a refusal then. */
  run?(): void;
}

const UNMET = '条件未满足';

export function showRefusal(anchor: GameNode, message: string): void {
  tip(anchor, message, { replaces: true });
}

/**
 * Takes effect at once, without a confirmation. The outcome is shown on the screen and not at the
 * button, because the change in relations can cause the button to be redrawn.
 */
function releaseVassal(screen: GameNode, forceId: string): void {
  const result = ForceSettlementService.releaseVassal(forceId);
  if (!result.ok) {
    resultTip(screen, result.reason);
    return;
  }
  // The favour comes from the result, since the standing that the buttons were built from still
  // holds the value before the release.
  const { forceName, favor, preservedTrade } = result.value;
  const trade = preservedTrade ? '，原贸易协约继续生效' : '';
  resultTip(screen, `已放弃对${forceName}的附庸关系，关系度变为${favor}${trade}`);
}

/**
 * A vassal gets a single button in place of the usual two. It keeps the key 'declareWar' but gives
 * up the vassalage.
 */
function listWarOperations(standing: ForceStanding, screen: GameNode): Operation[] {
  const { force, state, truceMonths, runtime, isVassal, isOverlord } = standing;
  if (isVassal) {
    return [
      {
        key: 'declareWar',
        label: '放弃附庸',
        refusal: null,
        isHarmful: true,
        run: () => releaseVassal(screen, force.id),
      },
    ];
  }
  // An active truce explains more than the general text: with 3 months left, a tap on 宣战 tells the
  // player that 3 months remain.
  const refusal = truceMonths > 0 ? `停战期还剩${truceMonths}个月，期间不能宣战` : UNMET;
  // A force with a runtime state is refused whatever the condition says. Otherwise war is open
  // against an overlord at any time, even in a truce, and against others only when there is no war
  // yet and the truce is at 0. Peace needs a war.
  const refuseUnless = (isAllowed: boolean) => (isAllowed && !runtime ? null : refusal);
  return [
    {
      key: 'declareWar',
      label: isOverlord ? '宣战独立' : '宣战',
      refusal: refuseUnless(isOverlord || (state !== 'war' && truceMonths === 0)),
      isHarmful: true,
      run: () => openWarDeclarationConfirm(screen, force),
    },
    {
      key: 'peace',
      label: '停战议和',
      refusal: refuseUnless(state === 'war'),
      run: () => openPeaceNegotiationOffer(screen, force),
    },
  ];
}

/** The operations by the name of their group. */
function listOperations(standing: ForceStanding, screen: GameNode): Record<string, Operation[]> {
  const { force, state, runtime } = standing;
  // The key only names the button; `action` is what the dispatch service judges and what decides
  // the panel. The service's reason is used as the refusal unchanged, and null means an envoy can
  // go.
  const envoy = (key: string, label: string, action: DiplomacyAction): Operation => ({
    key,
    label,
    refusal: TaskDispatchService.getWorldDiplomacyUnavailableReason(force.id, action),
    // A spot trade opens its own trade panel, while the other actions go through the envoy
    // dispatch panel.
    run: () => {
      if (action === 'spot_trade') MerchantSpotTradePanel.open(screen, force.id);
      else ForceDiplomacyDispatchPanel.open(screen, force.id, action);
    },
  });
  // For a conquered force no condition can be met any more.
  const explain = (condition: string) => (runtime ? UNMET : `${UNMET}，${condition}`);
  const members: Operation = {
    key: 'members',
    label: '成员信息',
    refusal: ForceKnowledgeService.getForceMembers(force.id).length > 0 ? null : '职位成员待生成',
    // The list picks out the living members itself and has its own text for an empty table.
    run: () => openMemberList(screen, force),
  };
  // Only the label differs; both kinds of market use the same key, action and panel.
  const market = MerchantSpotTradeService.isProductMarket(force.id) ? '成品购置' : '现货交易';
  // The keys are the captions, and their order is the order on the grid. Six groups in two columns
  // make the three rows that the drawer reserves height for; a seventh would need a fourth row
  // there.
  return {
    查看: [members],
    往来: [envoy('visit', '拜访', 'visit'), envoy('gift', '交好送礼', 'gift')],
    商贸: [envoy('trade', '贸易协约', 'trade'), envoy('spotTrade', market, 'spot_trade')],
    战事: listWarOperations(standing, screen),
    附属: [{ key: 'vassal', label: '附庸收服', refusal: explain('须先攻下对方总驻地') }],
    更多: [
      {
        key: 'revoke',
        label: '解除协约',
        refusal: !runtime && state !== 'none' ? '解除协约派遣开发中' : explain('双方尚无贸易协约'),
      },
    ],
  };
}

function operationButton(parent: GameNode, { key, label, refusal, isHarmful, run }: Operation): void {
  // `node` is declared on the next line, but this runs only on a tap, when the button has been
  // made. The refusal is checked again here because a dimmed button still answers taps.
  const act = () => (refusal ? showRefusal(node, refusal) : run?.());
  const { node } = button(parent, label, act, {
    name: `Operation_${key}`,
    size: TEXT_STYLES.detail.size,
    kind: isHarmful ? 'danger' : 'primary',
    enabled: !refusal,
  });
}

/** The buttons of everything that the sect can do about a force. `screen` owns the popups that they open. */
export function forceOperations(parent: GameNode, standing: ForceStanding, screen: GameNode): void {
  // The caption is written downwards, one character per line, and the group's buttons share the
  // remaining width equally: a lone button fills it, two take half each.
  const groups = Object.entries(listOperations(standing, screen)).map(
    ([name, operations]) =>
      (slot: GameNode) =>
        row(slot, { gap: 6 }, [
          slot => text(slot, [...name].join('\n'), { style: 'caption', lineHeight: 28 }),
          ...operations.map(operation => grow(slot => operationButton(slot, operation))),
        ]),
  );
  // The two gaps of 14 between three rows are the 28 in the drawer's height for this section, so
  // the two must change together.
  grid(parent, { columns: 2, gap: 14 }, groups);
}
