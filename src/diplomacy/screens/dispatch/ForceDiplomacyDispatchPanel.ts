/*
 * Shows the popup in which the player picks an envoy and the terms of a journey, and hands the
 * result to the task service. The whole state is one immutable mission: a tap calls `change`,
 * which replaces the mission and rebuilds the content from it. The part that depends on the action
 * comes from `describeTerms`, whose blocker also decides whether the confirm button may dispatch.
 * A successful dispatch closes the popup, while a refused or failed one leaves it open with the
 * choices intact.
 */
import { type ActionResult, refuse } from '../../../base/ActionResult';
import { reportError } from '../../../base/guard';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { formatYearsAndMonths } from '../../../core/time/calendar';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getMemberListHeight, memberList } from '../../../members/screens/memberList';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import {
  buttonRow,
  column,
  fixed,
  grow,
  Popup,
  pager,
  palette,
  rebuildChildren,
  row,
  ruledHeading,
  tabs,
  text,
  tip,
  watchChoices,
} from '../../../ui';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { getForceDiplomacyVisitGain } from '../../ForceDiplomacyRules';
import { relationTierFor } from '../../ForceRelation';
import { ForceRelationService } from '../../ForceRelationService';
import { formatUnavailableReason, getWaiwu, listEnvoyCandidates } from './envoyCandidates';
import type { ChangeMission, Mission, MissionAction } from './Mission';
import { CHOOSE_AN_ENVOY, describeTerms, getTradeChance, loadProposals } from './missionTerms';

/**
 * Sets the page arithmetic as well as the fixed height of the list, so that the terms below stay
 * in place on a short last page.
 */
const MEMBERS_PER_PAGE = 4;

const TABS = [
  { id: 'visit', label: '正式拜访' },
  { id: 'gift', label: '交好送礼' },
  { id: 'trade', label: '贸易协商' },
] as const;

/**
 * Reads favour and cooldown anew on each rebuild. Without a cooldown the second item is `false`
 * and the row holds just the relation; a favour of 0 is not yet red.
 */
function header(parent: GameNode, { id, name, level }: ForceDefinition): void {
  const favor = ForceRelationService.getPlayerFavor(id);
  const cooldown = TaskDispatchService.getDiplomaticVisitCooldownRemainingMonths(id);
  const color = favor < 0 ? palette.cinnabar : palette.ink;
  column(parent, { gap: 2 }, [
    slot => text(slot, `${name} · ${level}阶势力`, { style: 'heading' }),
    slot =>
      row(slot, { gap: 40, justify: 'center' }, [
        slot => text(slot, `关系：${relationTierFor(favor).name}  ${favor}`, { style: 'detail', color }),
        cooldown > 0 &&
          (slot =>
            text(slot, `往来冷却：还需 ${formatYearsAndMonths(cooldown)}`, {
              style: 'detail',
              color: palette.cinnabar,
            })),
      ]),
  ]);
}

/**
 * Turns an exception into a refusal, so that `dispatch` has one failure path for both. The error
 * is reported here because the refusal carries only a general text.
 */
function send({ force, action, giftTier, proposal }: Mission, envoy: DiscipleRecord): ActionResult<unknown> {
  try {
    // Both details go along whatever the action is: a plain visit still carries the gift tier and
    // any product proposed by default.
    const details = { giftTier, proposal: proposal ?? undefined };
    return TaskDispatchService.dispatchWorldDiplomacy(force.id, envoy.id, action, details);
  } catch (error) {
    reportError('ForceDiplomacyDispatchPanel', error);
    return refuse('外交出使未能创建');
  }
}

/** The popup that sends one member to a force: on a visit, with a gift, or to negotiate trade. */
export class ForceDiplomacyDispatchPanel {
  private readonly popup: Popup;
  /**
   * Read once on opening. Rows and pages rely on this order staying put, and the chosen row is
   * found by object identity.
   */
  private readonly members: readonly DiscipleRecord[];
  private mission: Mission;

  /** It closes with `owner`. Nothing opens for an unknown force. */
  static open(owner: GameNode, forceId: string, action: MissionAction): void {
    const force = getForceDefinition(forceId);
    if (force) new ForceDiplomacyDispatchPanel(owner, force, action).popup.open();
  }

  private constructor(owner: GameNode, force: ForceDefinition, action: MissionAction) {
    this.members = listEnvoyCandidates();
    // The list has the best diplomat first, so the first member without a refusal is the best one
    // free to go. Index 5 opens page 1 (5 / 4, rounded down). If nobody can go, -1 yields no envoy
    // and page 0.
    const best = this.members.findIndex(member => !TaskDispatchService.getDispatchUnavailableReason(member));
    this.mission = {
      force,
      action,
      envoy: this.members[best] ?? null,
      memberPage: Math.floor(Math.max(0, best) / MEMBERS_PER_PAGE),
      giftTier: 'small',
      ...loadProposals({ force, proposal: null }, 'all'),
    };
    this.popup = new Popup({
      owner,
      title: '宗门往来',
      ground: 'page',
      height: 1700,
      cross: true,
      closesOutside: false,
      hasUnsavedChoices: watchChoices(() => {
        // Action, filter and page numbers are left out, so switching tabs or leafing through the
        // lists does not by itself count as a choice.
        const { envoy, giftTier, proposal, proposals } = this.mission;
        // Every filter proposes its first product.
        return { envoyId: envoy?.id, giftTier, hasChosenProduct: !!proposal && proposal !== proposals[0] };
      }),
    });
    this.popup.body.name = 'ForceDiplomacyDispatchModal';
    this.build();
  }

  /**
   * An arrow field, so that it keeps `this` when passed on to the terms. The popup itself
   * survives; its content is rebuilt, even for an empty change.
   */
  private readonly change: ChangeMission = change => {
    this.mission = { ...this.mission, ...change };
    rebuildChildren(this.popup.content, () => this.build());
  };

  private build(): void {
    const { force, action, envoy, memberPage } = this.mission;
    const { blocker, confirmLabel, items } = describeTerms(this.mission, this.change);
    // With 9 members there are 3 pages, and page 1 shows indexes 4 to 7. An empty list still
    // counts as one page.
    const first = memberPage * MEMBERS_PER_PAGE;
    const pageCount = Math.max(1, Math.ceil(this.members.length / MEMBERS_PER_PAGE));
    // Checks the terms again instead of relying on the button's state. The blocker comes before a
    // missing envoy, since choosing someone would not lift it.
    const confirm = (anchor: GameNode) => {
      if (blocker || !envoy) tip(anchor, blocker ?? CHOOSE_AN_ENVOY, { replaces: true });
      else this.dispatch(envoy);
    };
    column(this.popup.content, { gap: 12 }, [
      slot => header(slot, force),
      slot => tabs(slot, TABS, action, id => this.change({ action: id })),
      slot => ruledHeading(slot, '选择出使成员'),
      fixed(getMemberListHeight(MEMBERS_PER_PAGE), slot =>
        memberList(slot, {
          members: this.members.slice(first, first + MEMBERS_PER_PAGE),
          emptyText: '暂无可显示的在世成员',
          describe: member => this.describeMember(member),
        }),
      ),
      slot => pager(slot, memberPage, pageCount, page => this.change({ memberPage: page })),
      grow(slot => column(slot, { gap: 10 }, items)),
      slot =>
        buttonRow(slot, [
          { label: '取消', name: 'Cancel', kind: 'plain', run: () => this.popup.close() },
          { label: confirmLabel, name: 'Confirm', enabled: !blocker && !!envoy, run: confirm },
        ]),
    ]);
  }

  private describeMember(member: DiscipleRecord): MemberRowStyle {
    const refusal = TaskDispatchService.checkAvailability(member);
    // For a gift, too, this is the gain from the member's own skill; the bonus of the gift is the
    // same for each envoy and appears among the terms.
    const prospect =
      this.mission.action === 'trade'
        ? `成功率 ${getTradeChance(this.mission, member)}%`
        : `拜访 +${getForceDiplomacyVisitGain(member)}`;
    return {
      columns: [`外务 ${getWaiwu(member)}`, ...(refusal ? [] : [prospect])],
      reason: refusal && formatUnavailableReason(refusal),
      isChosen: member === this.mission.envoy,
      onTap: () => this.change({ envoy: member }),
      // The row has space for a shortened reason only, so the full one goes into the toast.
      onRefused: () => ToastCenter.show(`${member.name}：${refusal?.reason}`),
    };
  }

  private dispatch(envoy: DiscipleRecord): void {
    const { force, action } = this.mission;
    if (!succeededOrToast(send(this.mission, envoy), { highlight: true })) {
      // Changes no choice, but rebuilds the content so that blockers and availability reflect the
      // state after the failure.
      this.change({});
      return;
    }
    const purpose = action === 'trade' ? '协商贸易' : '';
    ToastCenter.show(`${envoy.name}已启程前往${force.name}${purpose}，可在大地图任务中查看行程`);
    this.popup.close();
  }
}
