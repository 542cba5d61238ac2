/*
 * Lets the player pick one member and one approach, shows the chance and the price of negotiating
 * for a cell, and sends the member off. The show method keeps both choices in local variables, and
 * the functions it hands to open read them afresh at each call. A tap therefore changes the
 * variable first and calls refresh after it. One preview, computed from the current pair, feeds
 * both the gauge and the confirm button, so they work from the same price.
 */
import { succeed } from '../../../base/ActionResult';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { getWaiwu } from '../../../diplomacy/screens/dispatch/envoyCandidates';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { getEnvoyBusyMark } from '../../../tasks/screens/dispatch/busyMarks';
import { teamGauge } from '../../../tasks/screens/dispatch/teamGauge';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { LocalNegotiationApproach } from '../../../tasks/TaskEntry';
import { formatNumber, palette, tabs, text } from '../../../ui';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import {
  getWorldLocalNegotiationChanceText,
  WORLD_LOCAL_NEGOTIATION_APPROACHES,
  type WorldLocalNegotiationPreview,
} from '../../conquest/WorldLocalNegotiationRules';
import { findSite } from '../../territory/sites';
import { DispatchPanel, listMembersBy } from './DispatchPanel';

const NO_PREVIEW = '当前无法计算交涉条件';
/** In percent. A lower chance is shown as a warning. */
const EVEN_CHANCE = 50;

/**
 * Travel and talks are shown apart: 2 months out and 2 back read as 4, with the month of talks
 * named after them. Without an estimate the line says that the trip can't be computed yet.
 */
function describeEnvoy(cellId: string, member: DiscipleRecord): string {
  const trip = TaskDispatchService.estimateRoundTripMonths(cellId, [member]);
  const months = trip ? `往返${trip.outboundMonths + trip.returnMonths}月 · 接洽1月` : '行程暂不可计算';
  return `有效外务 ${getWaiwu(member)}\u3000${months}`;
}

function outlook(parent: GameNode, preview: WorldLocalNegotiationPreview): void {
  const { offerLingShi, successChance, sectPower, controllerPower } = preview;
  const offer = offerLingShi > 0 ? `需携灵石 ${formatNumber(offerLingShi)}` : '无需携带灵石';
  // The chance is a percentage but the gauge takes a fraction, so 45 becomes a share of 0.45 in
  // the warning colour. At exactly 50 the colour is already the favourable one.
  teamGauge(parent, {
    title: `${offer}\u3000接受意愿：${getWorldLocalNegotiationChanceText(successChance)}（${successChance}%）`,
    share: successChance / 100,
    verdict: `宗门战力 ${formatNumber(sectPower)} · 对方战力 ${formatNumber(controllerPower)}`,
    color: successChance < EVEN_CHANCE ? palette.cinnabar : palette.jade,
    note: '使者外务与宗门声望越高，越容易谈成',
  });
}

function describeConfirm(preview: WorldLocalNegotiationPreview | null) {
  // A treasury equal to the offer is enough, and an offer of 0 passes even when the sect has
  // nothing left.
  const enabled = preview !== null && EconomyRepository.getLingShi() >= preview.offerLingShi;
  return { label: enabled ? '确认派遣交涉' : '宗门灵石不足', enabled };
}

function sendEnvoy(cellId: string, { id, name }: DiscipleRecord, approach: LocalNegotiationApproach) {
  const result = TaskDispatchService.dispatchWorldLocalNegotiation(cellId, id, approach);
  if (!result.ok) return result;
  const { locationName, durationMonths } = result.value;
  return succeed(`已派遣${name}前往${locationName}交涉，预计共需 ${durationMonths} 月`);
}

/** Sends one envoy to win a neighbouring cell from its local controller. */
export class WorldLocalNegotiationDispatchPanel extends DispatchPanel {
  /** Shows the reason as a toast, and stays hidden, when there is nobody to negotiate with. */
  show({ id: cellId }: WorldCell): void {
    const refusal = TaskDispatchService.getWorldLocalNegotiationUnavailableReason(cellId);
    if (refusal) {
      ToastCenter.show(refusal, true);
      return;
    }
    // The assertion leans on the refusal check above, which has to stay in front of it.
    const controller = WorldNpcGenerator.getExistingLocalController(cellId)!;
    const approaches = WORLD_LOCAL_NEGOTIATION_APPROACHES.map(each => ({ ...each, label: each.name }));
    // Each call of show makes its own pair of choices, starting from the first approach in the
    // list and no envoy.
    let [approach] = approaches;
    let envoy: DiscipleRecord | null = null;
    const getPreview = () =>
      envoy && TaskDispatchService.getWorldLocalNegotiationPreview(cellId, envoy.id, approach.id);
    // The id must come from the approaches list, as those given to the tabs do. An unknown one
    // would leave approach undefined, and the next read of its id would throw.
    const chooseApproach = (id: LocalNegotiationApproach) => {
      approach = approaches.find(each => each.id === id)!;
      this.refresh();
    };
    this.open({
      name: 'WorldLocalNegotiationDispatchPanel',
      title: '与当地掌控者交涉',
      target: findSite(cellId)!.name,
      situation: { text: `掌控者：${controller.name}\u3000成员${controller.members.length}人` },
      controls: () => [
        slot => tabs(slot, approaches, approach.id, chooseApproach),
        slot => text(slot, approach.summary, { style: 'detail', color: palette.inkSoft }),
      ],
      hasChoice: () => envoy !== null,
      listMembers: () => listMembersBy(getWaiwu),
      shorten: refusal => `不可派遣 · ${getEnvoyBusyMark(refusal)}`,
      describe: member => ({
        detail: describeEnvoy(cellId, member),
        detailColor: member === envoy ? palette.jade : undefined,
        columns: [getRealmName(member.realm)],
        isChosen: member === envoy,
        // Tapping another row replaces the envoy, and tapping the chosen row keeps it, so a choice
        // is never taken back to none.
        onTap: () => {
          envoy = member;
          this.refresh();
        },
      }),
      summary: () => {
        const preview = getPreview();
        const title = envoy ? NO_PREVIEW : '请选择一名使者查看交涉预估';
        return [
          slot => (preview ? outlook(slot, preview) : teamGauge(slot, { title, share: 0, verdict: '' })),
        ];
      },
      confirm: () => (envoy ? describeConfirm(getPreview()) : { label: '选择一名使者', enabled: false }),
      // The assertion on envoy needs sending to stay blocked until hasChoice is true.
      send: () => sendEnvoy(cellId, envoy!, approach.id),
    });
  }
}
