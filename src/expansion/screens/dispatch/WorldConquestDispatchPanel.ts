/*
 * Lets the player put together a team for a mission on a cell, and sends it. `show` turns the cell
 * and purpose into a mission and opens the shared dispatch frame with callbacks that all work on
 * one draft. Taps change the draft's `TeamSelection` and then redraw, so the rows, the summary and
 * the confirm button are derived again from it. The frame calls `send` on confirmation, and a
 * refusal leaves the panel open with the members who can still go.
 */
import { type ActionResult, succeed } from '../../../base/ActionResult';
import { findTeamPlate } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { isStandingGarrison } from '../../../tasks/kinds/garrisons';
import { getBusyMark } from '../../../tasks/screens/dispatch/busyMarks';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';
import { type TeamPlateWording, teamPlateRow } from '../../../training/screens/deployment/teamPlateRow';
import { buttonRow, column, fixed, type Item, palette, tabs, text } from '../../../ui';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { findSite } from '../../territory/sites';
import { DispatchPanel } from './DispatchPanel';
import { formatPower } from './fighters';
import { presetList } from './presetList';
import { TeamSelection } from './TeamSelection';
import { TEAM_MISSIONS, type TeamMission, type TeamPurpose } from './teamMissions';

const MODES = [
  { id: 'member', label: '个人选择' },
  { id: 'preset', label: '点将台编队' },
] as const;

const PLATE_WORDING: TeamPlateWording = {
  invitation: '可使用库房战阵阵盘',
  cost: '派遣消耗后本次行动生效',
  getSelectorNote: () => '确认派遣即消耗1块 · 本次行动持续生效',
};

/** Room for each line, so that the list above doesn't move as the team changes. */
const SUMMARY_LINE_HEIGHT = 40;

/** One showing of the panel. */
interface Draft {
  readonly cellId: string;
  readonly mission: TeamMission;
  /**
   * Infinity when the mission sets no limit, so comparisons and `slice` need no special case.
   */
  readonly limit: number;
  /**
   * The one part of a draft that changes. It is altered in place, so an edit shows only after a
   * refresh.
   */
  readonly team: TeamSelection;
}

/**
 * Asked anew at each use, because members can become busy while the panel is open.
 */
const listAvailableIds = () => TaskDispatchService.listAvailableMembers().map(({ id }) => id);

function isInGarrison({ currentTask }: DiscipleRecord): boolean {
  const task = TaskRepository.getActiveById(currentTask);
  return task !== null && isStandingGarrison(task);
}

/**
 * A team of three reads `3人`, with the preset's name in front if the team came from one.
 */
function describeSize({ preset, memberIds }: TeamSelection): string {
  return `${preset ? `${preset.name} · ` : ''}${memberIds.size}人`;
}

/**
 * Reads the mission's own limit and not the draft's, which would be Infinity where there is none.
 * In preset mode the hint depends on whether any preset exists to choose from.
 */
function describeEmptyTeam({ mission: { role, limit }, team }: Draft): string {
  if (team.mode === 'member') return `尚未选择${role}成员 · ${limit ? `最多${limit}人` : '人数不设上限'}`;
  return DianjiangPlatformRepository.listPresets().length > 0
    ? '请选择一支点将台编队'
    : '点将台暂无编队 · 可切换到个人选择';
}

function summary(parent: GameNode, draft: Draft): void {
  const { cellId, mission, team } = draft;
  const memberIds = [...team.memberIds];
  if (memberIds.length === 0) {
    text(parent, describeEmptyTeam(draft), { style: 'detail', color: palette.inkSoft });
    return;
  }
  // Includes the chosen plate, and shows at least 1, so that a team doesn't appear to have no
  // power at all.
  const power = Math.max(1, TaskDispatchService.getTeamCombatPower(memberIds, team.plateId));
  const members = DianjiangPlatformRepository.getMembers({ memberIds });
  // The plate enters the estimate as well as the members. Without an estimate the summary says so,
  // and the team can still be confirmed.
  const trip = TaskDispatchService.estimateRoundTripMonths(cellId, members, findTeamPlate(team.plateId));
  column(parent, { name: 'TeamSummary', justify: 'center' }, [
    slot =>
      text(slot, `${team.preset ? '编队' : '已选'} ${describeSize(team)} · 战力 ${formatPower(power)}`, {
        style: 'label',
      }),
    slot =>
      text(slot, trip ? mission.describeTrip(trip) : '行程暂不可计算', {
        style: 'detail',
        color: palette.accent,
      }),
    !!mission.aftermath &&
      (slot => text(slot, mission.aftermath!, { style: 'detail', bold: true, color: palette.cinnabar })),
  ]);
}

/**
 * The success value is the toast text. After a refusal, members who have become unavailable are
 * dropped; if any are, the team also stops counting as its preset, since it no longer matches it.
 * `DispatchPanel` then lists the members again and redraws.
 */
function send({ mission, team }: Draft): ActionResult<string> {
  const result = mission.dispatch([...team.memberIds], { teamFormationTemplateId: team.plateId });
  if (result.ok) return succeed(mission.announce(result.value, team.memberIds.size));
  team.keepOnly(listAvailableIds());
  return result;
}

/** Sends a team to a cell: to conquer or garrison it, to enter a cave there, or to intercept beasts. */
export class WorldConquestDispatchPanel extends DispatchPanel {
  /** `subjectId` names the cave or the beast group. An unfit target is refused with a toast, and nothing opens. */
  show(cell: WorldCell, purpose: TeamPurpose = 'conquest', subjectId = ''): void {
    const site = findSite(cell.id);
    const planned = site && TEAM_MISSIONS[purpose](site, subjectId);
    // A cell without a site ends here silently, as there is no plan whose refusal could be shown.
    // A refused plan is announced by `succeededOrToast`.
    if (!planned || !succeededOrToast(planned, { highlight: true })) return;
    const mission = planned.value;
    // Made for each showing, so no choice carries over from an earlier target.
    const team = new TeamSelection();
    const draft = { cellId: cell.id, mission, team, limit: mission.limit ?? Number.POSITIVE_INFINITY };
    this.open({
      name: 'WorldConquestDispatchPanel',
      title: mission.title,
      target: [...mission.subject, `危险 ${site.cells.getResourcePreview(cell).danger}`].join('\u3000'),
      situation: mission.situation,
      rule: mission.rule,
      controls: () => [
        slot =>
          tabs(
            slot,
            MODES,
            team.mode,
            this.change(mode => team.setMode(mode)),
          ),
      ],
      hasChoice: () => team.memberIds.size > 0,
      listMembers: TaskDispatchService.listMembersForDispatch,
      // Changes the wording only. A garrison member's row can't be chosen here either; the text
      // points to the map, where the team can be reassigned.
      shorten: (refusal, member) =>
        mission.isOpenToGarrisons && isInGarrison(member)
          ? '驻守在外 · 可在地图上点其队伍改派'
          : `不可出征 · ${getBusyMark(refusal)}`,
      describe: member => this.describeMember(draft, member),
      // Null leaves the frame's usual member rows in place.
      list: () => (team.mode === 'preset' ? slot => this.buildPresets(slot, draft) : null),
      summary: body => [slot => column(slot, { gap: 12 }, this.listFooter(draft, body))],
      confirm: () =>
        team.memberIds.size > 0
          ? {
              label: `${mission.confirmLabel}（${describeSize(team)}）`,
              enabled: true,
              kind: purpose === 'garrison' ? 'primary' : 'danger',
            }
          : { label: '至少选择一名成员', enabled: false },
      send: () => send(draft),
    });
  }

  /** A handler that redraws the panel after `edit`. */
  private change<Choice>(edit: (choice: Choice) => void): (choice: Choice) => void {
    // The edit has to come first, because the refresh reads the selection to draw the rows, the
    // summary and the button.
    return choice => {
      edit(choice);
      this.refresh();
    };
  }

  private describeMember({ team, limit }: Draft, member: DiscipleRecord): MemberRowStyle {
    const isChosen = team.memberIds.has(member.id);
    return {
      isChosen,
      columns: [`个人战力 ${formatPower(Math.max(1, sumPower([member])))}`],
      onTap: this.change(() => {
        // A chosen member can be taken off even when the team is full. With a limit of 5, a tap on
        // a sixth member shows the toast and leaves the team as it was.
        if (isChosen || team.memberIds.size < limit) team.toggleMember(member.id);
        else ToastCenter.show(`洞府探险每宗最多派遣 ${limit} 名成员`, true);
      }),
    };
  }

  private buildPresets(parent: GameNode, { team, limit }: Draft): void {
    // A tap on the chosen preset clears the team, and a tap on another replaces it.
    presetList(parent, {
      limit,
      chosenId: team.preset?.id,
      choose: this.change(preset => team.togglePreset(preset)),
    });
  }

  private listFooter(draft: Draft, body: GameNode): Item[] {
    const { mission, team, limit } = draft;
    const look = { kind: 'plain' } as const;
    // Replaces the present team and doesn't add to it. With 8 available and a limit of 5, the
    // first five in the service's order are taken; a limit of Infinity takes them all.
    const chooseAll = this.change(() => team.choose(listAvailableIds().slice(0, limit)));
    // Choosing everybody is offered only in member mode, as a preset brings its own members. The
    // summary gets 80 units of height, or 120 if the mission has an aftermath line.
    return [
      slot =>
        buttonRow(slot, [
          team.mode === 'member' && { ...look, label: '全选可用', name: 'SelectAll', run: chooseAll },
          { ...look, label: '清空选择', name: 'Clear', run: this.change(() => team.choose([])) },
        ]),
      slot => teamPlateRow(slot, body, team, () => this.refresh(), PLATE_WORDING),
      fixed((mission.aftermath ? 3 : 2) * SUMMARY_LINE_HEIGHT, slot => summary(slot, draft)),
    ];
  }
}
