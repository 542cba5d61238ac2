/*
 * Lets the player pick a team for one offer and sends it. An offer with a skill requirement is
 * judged by the best single member, any other by the team's combat power; both are wrapped in a
 * `Demand`, so the popup itself need not know which it has. The summary and action callbacks judge
 * the chooser's current members afresh, and a tap on the action judges once more before it sends.
 * The dispatch service has the last word: its refusal appears as a tip and the chooser stays open,
 * while a success closes the chooser and is reported on the panel.
 */
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import {
  buttonRow,
  column,
  formatNumber,
  grow,
  openColumnPopup,
  palette,
  progressBar,
  resultTip,
  row,
  spacer,
  text,
} from '../../../ui';
import type { SectTaskPrototype } from '../../catalog/SectTaskPrototype';
import { TaskDispatchService } from '../../TaskDispatchService';
import { assessCombat, type CombatOutlook } from '../dispatch/combatOutlook';
import { TeamChooser, type TeamChooserOptions } from '../dispatch/TeamChooser';
import { type TeamGauge, teamGauge } from '../dispatch/teamGauge';
import {
  describeRoute,
  describeTrip,
  describeUsualTrip,
  getMemberLimit,
  getRecommendation,
  getRoleName,
  getWorkLabel,
  type Offer,
} from './Offer';
import { taskEmblem } from './taskEmblem';

type SkillRequirement = NonNullable<SectTaskPrototype['skillRequirement']>;

/** Sends the chosen team. A refusal is shown on `tipHost`. */
type Send = (tipHost: GameNode) => void;

/**
 * Holds good only for the members who were chosen when `judge` ran. It is made again for each use,
 * so it must not be kept across a change of the team.
 */
interface Judgement {
  /** Its title holds only the figures; the size of the team is put in front. */
  readonly gauge: TeamGauge;
  readonly caption: string;
  readonly isEnabled: boolean;
  /** Called only when somebody is chosen. */
  submit(send: Send): void;
}

/** What differs between an offer that asks for a skill and one that asks for combat power. */
interface Demand extends Pick<TeamChooserOptions, 'figure'> {
  readonly requirement: string;
  readonly doneText: string;
  judge(chooser: TeamChooser): Judgement;
}

const REALTIME_NOTE = '真实逐人结算：攻防、攻速、气血、神通与随身丹药全部实际参与。';

function demandSkill({ prototype }: Offer, { skill, value }: SkillRequirement): Demand {
  const [skillName, work] = [DISCIPLE_SKILL_NAMES[skill], getWorkLabel(prototype)];
  // The figure on a member's row and the verdict on the team both come from this function, so they
  // can't disagree.
  const skillOf = (member: DiscipleRecord) => getEffectiveDiscipleSkill(member, skill);
  return {
    requirement: `硬性要求：有效${skillName} ≥ ${value}　·　${work} ${prototype.durationMonths} 月`,
    doneText: `已派遣${work}`,
    figure: member => `${skillName} ${formatNumber(skillOf(member))}`,
    judge: chooser => {
      // Skills are not added up: members with 40 and 55 give 55, not 95. The leading 0 keeps
      // `Math.max` from giving -Infinity while nobody is chosen.
      const best = Math.max(0, ...chooser.members.map(skillOf));
      const isMet = best >= value;
      // The gap is rounded up so that a small shortfall never reads as 0: a best of 55.3 against
      // 60 lacks 4.7 and is shown as 5.
      const verdict = isMet
        ? { verdict: `专业能力满足要求，可以派遣${work}。`, color: palette.jade }
        : { verdict: `有效${skillName}不足，尚差 ${Math.ceil(value - best)} 点。`, color: palette.cinnabar };
      return {
        gauge: {
          title: `有效${skillName} ${formatNumber(best)} / ${value}`,
          share: best / value,
          ...(chooser.members.length > 0 ? verdict : { verdict: `请选择一名${getRoleName(skill)}。` }),
        },
        caption: isMet ? '派 遣' : '无法派遣',
        isEnabled: isMet,
        // Tests the requirement itself instead of relying on the button's disabled state, so an
        // unmet requirement leads to a tip and never to a dispatch.
        submit: send => (isMet ? send(chooser.node) : chooser.showTip(`有效${skillName}必须达到 ${value}`)),
      };
    },
  };
}

/**
 * For a team of 3, the note is jade when all 3 are equipped, accent for 1 or 2, and cinnabar for
 * none. A team that is strong enough gets a fixed note without a colour of its own.
 */
function describeEscape(outlook: CombatOutlook, teamSize: number): Pick<TeamGauge, 'note' | 'noteColor'> {
  const { isStrongEnough, escapeText, equippedCount } = outlook;
  if (isStrongEnough) return { note: '保命符：胜利时不会消耗' };
  const shortColor = equippedCount > 0 ? palette.accent : palette.cinnabar;
  return {
    note: `${escapeText}（逐人生效）`,
    noteColor: equippedCount === teamSize ? palette.jade : shortColor,
  };
}

/**
 * Stands between a weak team's tap and the dispatch: nothing is sent until the player confirms.
 * With a power of 600 against 1000 the bar is filled to 0.6 and the gap reads 400.
 */
function confirmForcedDispatch(chooser: TeamChooser, outlook: CombatOutlook, send: Send): void {
  const { power, enemyPower, victoryChance, summary, escapeText, equippedCount } = outlook;
  const warning = victoryChance === 0 ? '战力不足敌方一半：必败，仅挪移符可脱战。' : summary;
  // Stricter than the gauge: here a team that is only partly equipped is already cinnabar, not
  // accent.
  const escapeColor = equippedCount === chooser.members.length ? palette.jade : palette.cinnabar;
  const powers = `当前战力 ${formatNumber(power)}　·　推荐战力 ${formatNumber(enemyPower)}`;
  const style = {
    owner: chooser.node,
    name: 'ForcedDispatchConfirm',
    title: '确认强制出征',
    width: 860,
    gap: 24,
  };
  // The buttons read `popup` only when tapped, by which time it is assigned. Confirming doesn't
  // close this popup directly; its body is handed to `send` as the place for the tip if the
  // dispatch is refused.
  const popup = openColumnPopup(style, [
    spacer(4),
    slot => text(slot, warning, { style: 'label', color: palette.cinnabar }),
    slot => text(slot, powers, { style: 'label' }),
    slot => progressBar(slot, power / enemyPower, { color: palette.cinnabar }),
    slot => text(slot, `战力缺口 ${formatNumber(enemyPower - power)}`, { style: 'detail' }),
    slot => text(slot, escapeText, { style: 'detail', color: escapeColor }),
    spacer(4),
    slot =>
      buttonRow(slot, [
        { label: '返回调整', name: 'Cancel', kind: 'plain', run: () => popup.close() },
        { label: '确认出征', name: 'Confirm', kind: 'danger', run: () => send(popup.body) },
      ]),
  ]);
}

function demandPower(offer: Offer): Demand {
  // An entry without a recommended power counts as 0, which the share of the gauge has to allow
  // for.
  const { recommendedPower = 0, combatMode } = offer.entry;
  const recommended = getRecommendation(offer);
  return {
    requirement: `推荐：${recommended.realm}　·　战力 ${recommended.power}`,
    doneText: '已出征',
    judge: chooser => {
      const { members, memberIds } = chooser;
      const power = TaskDispatchService.getTeamCombatPower(memberIds);
      const outlook = assessCombat(members, power, recommendedPower);
      const isChosen = members.length > 0;
      // In the realtime mode the note replaces the outlook's summary, but the colour and the
      // escape note still come from the outlook.
      const verdict = {
        verdict: combatMode === 'realtime_individual' ? REALTIME_NOTE : outlook.summary,
        color: outlook.color,
        ...describeEscape(outlook, members.length),
      };
      // The divisor is at least 1, so a recommended power of 0 gives a finite share instead of a
      // division by zero. While nobody is chosen, the prompt replaces the verdict together with
      // its colour and escape note.
      return {
        gauge: {
          title: `队伍战力 ${formatNumber(power)} / ${recommended.power}`,
          share: power / Math.max(1, recommendedPower),
          ...(isChosen ? verdict : { verdict: '请选择成员后出征。' }),
        },
        caption: isChosen && !outlook.isStrongEnough ? '强制出征' : '出 征',
        isEnabled: isChosen,
        // Being weak doesn't disable the button, unlike a missing skill. It only changes the
        // caption and leads through the confirmation first.
        submit: send =>
          outlook.isStrongEnough ? send(chooser.node) : confirmForcedDispatch(chooser, outlook, send),
      };
    },
  };
}

function buildHeader(parent: GameNode, offer: Offer, demand: Demand, chooser: TeamChooser): void {
  const route = `${describeRoute(offer)}　·　最多 ${getMemberLimit(offer)} 人`;
  // Until somebody is chosen there is no team to time, so the trip is estimated from the members
  // listed for dispatch.
  const trip =
    chooser.members.length > 0
      ? describeTrip(offer, chooser.members)
      : describeUsualTrip(offer, TaskDispatchService.listMembersForDispatch());
  column(parent, { gap: 8, align: 'start' }, [
    slot =>
      row(slot, { gap: 18 }, [
        slot => taskEmblem(slot, offer.prototype),
        grow(slot => text(slot, offer.prototype.title, { style: 'heading' })),
        slot => chooser.presetButton(slot),
      ]),
    slot =>
      row(slot, { gap: 18 }, [
        grow(slot => text(slot, route, { style: 'detail', wrap: true })),
        slot => text(slot, trip, { style: 'detail', bold: true }),
      ]),
    slot => text(slot, demand.requirement, { style: 'detail', bold: true, color: palette.accent }),
  ]);
}

/** The popup in which the player picks the team for an offer and sends it. */
export function openDispatchPopup(panel: GameNode, offer: Offer): void {
  // Comes before everything else here because the header, the verdict and the dispatch all go
  // through this service.
  TaskDispatchService.ensureStarted();
  const { skillRequirement } = offer.prototype;
  const demand = skillRequirement ? demandSkill(offer, skillRequirement) : demandPower(offer);
  const limit = getMemberLimit(offer);
  // `tipHost` is the popup the player is looking at, either the chooser or the confirmation, so a
  // refusal shows up there.
  const send = (chooser: TeamChooser, tipHost: GameNode) => {
    const result = TaskDispatchService.dispatch(offer.entry.id, chooser.memberIds);
    if (result.ok) {
      // The success tip goes on `panel`, since the chooser is being closed. Its count is read
      // after the close, so closing must leave the chosen members in place.
      chooser.close();
      resultTip(panel, `${chooser.members.length} 名成员${demand.doneText}`);
    } else resultTip(tipHost, result.reason);
  };
  // The empty team is caught here for both kinds of demand, which is why a judgement's `submit`
  // may assume that somebody is chosen.
  const submit = (chooser: TeamChooser) => {
    if (chooser.members.length === 0) chooser.showTip('请先选择成员');
    else demand.judge(chooser).submit(tipHost => send(chooser, tipHost));
  };
  TeamChooser.open({
    owner: panel,
    name: 'DispatchPopup',
    title: '派遣成员',
    limit,
    figure: demand.figure,
    header: chooser => [slot => buildHeader(slot, offer, demand, chooser)],
    summary: chooser => {
      const { gauge } = demand.judge(chooser);
      // Puts the size of the team before the demand's own figures, for example 2 / 3 chosen and
      // then the power. The spread below replaces only the title.
      const title = `已选 ${chooser.members.length} / ${limit} 人　·　${gauge.title}`;
      return [slot => teamGauge(slot, { ...gauge, title })];
    },
    action: chooser => {
      const { caption, isEnabled } = demand.judge(chooser);
      return { label: caption, name: 'Dispatch', enabled: isEnabled, run: () => submit(chooser) };
    },
  });
}
