/*
 * Decides which buttons an affair's card gets and what they do. `listAffairButtons` picks the
 * function for the affair's kind from `BUTTONS`, which reads the live record and the stored entry
 * and returns labels with a `run` each. Labels are settled when the card is built, but the world
 * may move on before the tap, so some actions look their record up again and answer with a toast
 * when it has changed. State that must last between builds comes from the host.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { WorldConquestDispatchPanel } from '../../../expansion/screens/dispatch/WorldConquestDispatchPanel';
import type { PanelContext } from '../../../hud/panels/PanelContext';
import type { RowButton } from '../../../ui';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { isContestPending } from '../../caves/caveRecords';
import { WorldCaveIncidentPanel } from '../../caves/screens/WorldCaveIncidentPanel';
import { WorldCaveIncidentService } from '../../caves/WorldCaveIncidentService';
import { ACCEPT_LABELS, answerRequest, type OfferSelection } from '../../envoys/screens/envoyPieces';
import { KunlunTournamentPanelView } from '../../tournament/screens/KunlunTournamentPanelView';
import type { DiplomaticRequest } from '../../trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../trade/DiplomaticAffairService';
import { openWanderingCultivatorArrivalPanel } from '../../visitors/screens/WanderingCultivatorArrivalPanel';
import { WanderingMerchantService } from '../../visitors/WanderingMerchantService';
import type { AffairSourceType } from '../AffairSection';
import type { AffairViewEntry } from '../AffairSource';
import type { SecondTap } from './SecondTap';

/** What a card needs of its panel. The panel refreshes after every button. */
export interface AffairCardHost {
  /** The owner of the dialogs that a button opens; they close when the panel is hidden. */
  readonly node: GameNode;
  readonly context: PanelContext;
  /** Armed with the id of the agreement that is about to be ended. */
  readonly termination: SecondTap;
  /**
   * Must give the same object for the same request on every build, since the buttons read and
   * change its ticks.
   */
  getSelection(request: DiplomaticRequest): OfferSelection;
}

/**
 * Without a `kind` the button has the default look.
 */
export interface AffairButton extends Pick<RowButton, 'label' | 'kind'> {
  run(): void;
}

/**
 * Ties each function to the payload of its own kind, so `requestButtons` can take `request` from
 * the affair without a check.
 */
type ButtonsOf<Kind extends AffairSourceType> = (
  affair: AffairViewEntry<Kind>,
  host: AffairCardHost,
) => AffairButton[];

const requestButtons: ButtonsOf<'diplomacy_request'> = ({ request, title }, host) => {
  const selection = host.getSelection(request);
  // The selection goes along for every kind of request, though only a merchant's offer shows
  // buttons to change it.
  const accept = () => answerRequest(request, 'accept', `已经接受${title}`, selection);
  const decline = () => answerRequest(request, 'decline', `已经拒绝${title}`);
  if (request.kind !== 'merchant_trade') {
    return [
      { label: '拒绝请求', kind: 'plain', run: decline },
      { label: ACCEPT_LABELS[request.kind], run: accept },
    ];
  }
  // The last button runs `accept` under either label. With nothing ticked, the answer is a toast
  // that asks for a choice, and the request stays open.
  return [
    { label: '放弃购买', kind: 'plain', run: decline },
    { label: selection.toggleAllLabel, kind: 'plain', run: () => selection.toggleAll() },
    { label: selection.indices.length > 0 ? '购买所选' : '请选择货物', run: accept },
  ];
};

const agreementButtons: ButtonsOf<'trade_agreement'> = ({ agreement: { id } }, { termination }) => {
  const run = () => {
    // Called once for each tap, because the call itself changes what is armed. An ignored tap
    // matches neither branch: taps at 0, 300 and 1000 ms arm, do nothing and confirm.
    const tap = termination.tap(id);
    if (tap === 'armed') ToastCenter.show('提前终止贸易会使关系 -5，请再次点击确认');
    // The trade is ended only on a confirmed tap, and the closing toast depends on that having
    // succeeded.
    if (
      tap === 'confirmed' &&
      succeededOrToast(DiplomaticAffairService.terminateTrade(id), { highlight: true })
    )
      ToastCenter.show('贸易协约已经终止，双方关系 -5');
  };
  // The label shows the state at the time of the build, while the tap checks the clock again. A
  // tap on the confirming label after more than 5000 ms therefore arms once more and ends nothing.
  return [
    termination.isArmed(id)
      ? { label: '确认终止', kind: 'danger', run }
      : { label: '终止贸易', kind: 'plain', run },
  ];
};

/**
 * Looks the incident up by id at the time of the tap, since the one on the card may have moved on.
 */
function dispatchToCave(incidentId: string, owner: GameNode): void {
  const incident = WorldCaveIncidentService.getById(incidentId);
  const cell = WorldMapCellData.shared?.getCellById(incident?.cellId);
  // An incident that no longer exists has no status and ends here too, so a missing cell below can
  // only mean that the incident stands but its land can't be found.
  if (incident?.status !== 'protected') ToastCenter.show('洞府局势已经变化，无法继续派遣', true);
  else if (!cell) ToastCenter.show('大世界数据尚未载入，暂时无法派遣', true);
  else {
    // Reached only after both checks, so a refused dispatch doesn't count as having seen the
    // incident.
    WorldCaveIncidentService.acknowledgeAppearance(incidentId);
    new WorldConquestDispatchPanel(owner).show(cell, 'cave', incidentId);
  }
}

const caveButtons: ButtonsOf<'world_cave'> = ({ incident, save }, { context, node }) => {
  const locate: AffairButton = { label: '查看位置', kind: 'plain', run: () => context.onViewCave(incident) };
  // A contest comes first, whatever the entry's status: the dispatch button is not offered while
  // one waits for a decision.
  if (isContestPending(incident)) {
    const decide = () => void new WorldCaveIncidentPanel(node).show(incident);
    return [locate, { label: '处理争夺', kind: 'danger', run: decide }];
  }
  return save.status === 'pending'
    ? [locate, { label: '派遣队伍', run: () => dispatchToCave(incident.id, node) }]
    : [locate];
};

const auctionButtons: ButtonsOf<'world_auction'> = ({ event, save }, { context }) => {
  // Nothing can be opened until the invitation has arrived, so the card stands without buttons.
  if (event.status === 'invitation_travelling') return [];
  // The label follows the stored entry, while the colour follows the auction itself, which turns
  // to danger during the bidding.
  const label = save.status === 'pending' ? '查看邀请函' : '进入拍卖会';
  return [
    {
      label,
      kind: event.status === 'bidding' ? 'danger' : 'primary',
      run: () => context.onViewAuction(event),
    },
  ];
};

const merchantButtons: ButtonsOf<'wandering_merchant'> = ({ visit }, { context }) => {
  const run = () => {
    // Compares the serial, not just whether a merchant is present: a card for visit 3 must not
    // open the store on the strength of visit 4. With no visit at all the toast is shown as well.
    if (WanderingMerchantService.getVisit()?.serial === visit.serial) context.openPanel('kufang');
    else ToastCenter.show('云游商人已辞别本宗，暂不能出售', true);
  };
  return [{ label: '前往库存', run }];
};

/**
 * The latest stage is tested first, because a delegation that has arrived may still carry its
 * month of departure. The months are compared with undefined, as month 0 would otherwise count as
 * unset.
 */
function getTournamentLabel({ invitation, save }: AffairViewEntry<'kunlun_tournament'>): string {
  if (invitation.competition?.cursor.finished) return '查看结果';
  if (invitation.arrivedAtMonth !== undefined) return '进入会场';
  if (invitation.departedAtMonth !== undefined) return '查看行程';
  return save.status === 'pending' ? '选派代表' : '调整阵容';
}

const tournamentButtons: ButtonsOf<'kunlun_tournament'> = (affair, { node, context }) => {
  const actions = { owner: node, onDeparted: context.close, onViewJourney: context.onViewKunlunJourney };
  // Hands over the edition, not the record that the card was built with.
  const run = () => KunlunTournamentPanelView.open(affair.invitation.edition, actions);
  return [{ label: getTournamentLabel(affair), run }];
};

/**
 * The mapped type demands an entry for each kind, so a new source type doesn't compile until its
 * buttons are decided here.
 */
const BUTTONS: { readonly [Kind in AffairSourceType]: ButtonsOf<Kind> } = {
  world_cave: caveButtons,
  world_secret_realm: ({ realm }, { context }) => [
    { label: '查看秘境', run: () => context.onViewSecretRealm(realm.id) },
  ],
  world_auction: auctionButtons,
  diplomacy_request: requestButtons,
  trade_agreement: agreementButtons,
  // An expedition is only followed, so its card has no buttons.
  diplomacy_expedition: () => [],
  wandering_cultivator: ({ arrival }, { node }) => [
    { label: '查看成员', run: () => openWanderingCultivatorArrivalPanel(node, arrival.id) },
  ],
  wandering_merchant: merchantButtons,
  world_beast_tide: ({ event }, { context }) => [
    { label: '查看路线', kind: 'danger', run: () => context.onViewBeastTide(event) },
  ],
  kunlun_tournament: tournamentButtons,
};

/**
 * Generic in the kind, so that the compiler can match the function looked up with the affair
 * passed to it.
 */
export function listAffairButtons<Kind extends AffairSourceType>(
  affair: AffairViewEntry<Kind>,
  host: AffairCardHost,
): AffairButton[] {
  return BUTTONS[affair.kind](affair, host);
}
