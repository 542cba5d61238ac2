/*
 * Turns a purpose and a site into a mission: the texts a team panel shows, the team's limits and
 * the call that sends it. TEAM_MISSIONS picks the planner by purpose. Each planner first checks
 * that the target suits it and returns a refusal if not; otherwise it returns a mission whose
 * functions keep the cell, cave or group id for later. The trip is described from an estimate
 * before departure, while the announcement reads the task that was really created.
 */
import { type ActionResult, refuse, succeed } from '../../../base/ActionResult';
import { GRADE_NAMES } from '../../../base/Grade';
import { WorldBeastTideService } from '../../../events/beast_tides/WorldBeastTideService';
import { WORLD_CAVE_EXPEDITION_MEMBER_LIMIT } from '../../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../../events/caves/WorldCaveIncidentService';
import { getRealmName } from '../../../members/DiscipleTypes';
import type { DispatchResult } from '../../../tasks/dispatch/departure';
import type { RoundTrip } from '../../../tasks/dispatch/travel';
import type { ExpeditionOptions } from '../../../tasks/expeditions/territory';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { palette } from '../../../ui';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { CONQUEST_REFUSALS, type ConquestTexts, checkConquest } from '../../conquest/checkConquest';
import { listDefenders } from '../../conquest/listDefenders';
import type { Site } from '../../territory/sites';
import type { DispatchView } from './DispatchPanel';
import { assessFighters, formatPower } from './fighters';

export type TeamPurpose = 'conquest' | 'garrison' | 'cave' | 'beast_tide';

/** What a team is put together for. */
export interface TeamMission extends Pick<DispatchView, 'title' | 'situation' | 'rule'> {
  /** The place, and who or what is there. */
  readonly subject: readonly [string, string];
  /** Names the team in "尚未选择…成员". */
  readonly role: string;
  /** Whether a garrison can be sent on from the map to do the same. */
  readonly isOpenToGarrisons?: boolean;
  readonly confirmLabel: string;
  /** Only a cave limits the size of the team. */
  readonly limit?: number;
  /**
   * Works on an estimate made before the team leaves, so it must not depend on a task.
   */
  describeTrip(trip: RoundTrip): string;
  /** Where the team stays after a success, if it doesn't come home. */
  readonly aftermath?: string;
  dispatch(memberIds: readonly string[], options: ExpeditionOptions): DispatchResult;
  /**
   * Needs the created task, so it can be called only after a successful dispatch. The count is
   * passed in separately.
   */
  announce(task: ActiveTaskEntry, count: number): string;
}

export const CONQUEST_AFTERMATH = '得胜后全队就地驻守，主动召回才返宗';

/** What keeps the panel from opening. Every other obstacle is named when the team is to leave. */
const CONQUEST_TEXTS: ConquestTexts = {
  uncontrolled: CONQUEST_REFUSALS.uncontrolled,
  negotiating: CONQUEST_REFUSALS.negotiating,
  vassal: '{}已是本宗附庸，不能再次攻占',
  pendingSettlement: '{}正在等待征服结算',
  notAtWar: '尚未向{}宣战',
  unexplored: null,
  owned: null,
  outOfReach: null,
  contested: null,
  alreadyThere: null,
  underway: null,
  defeated: null,
};

/** The strength of those who can defend a cell, and for a force's land what they will do. */
export function describeDefenders(cell: WorldCell): string[] {
  // The count covers those who can fight, which may be fewer than all who live there. The parts
  // come back as a list so that each caller can join or place them itself.
  const { count, power, topRealm } = assessFighters(listDefenders(cell));
  if (getForceDefinition(cell.owner)) {
    return count > 0
      ? [`敌方可调 ${count}人 · 总战力 ${formatPower(power)} · 最高 ${topRealm}`, '出征后主动布防']
      : ['敌方当前无人驻防 · 队伍抵达后直接占领'];
  }
  // Land without a force must have a local controller here. Callers have to rule out uncontrolled
  // cells first, or the assertion fails with a null read.
  const total = WorldNpcGenerator.getExistingLocalController(cell.id)!.members.length;
  // With 3 of 5 able to fight this gives 可战3/共5人; with all 5 able it is just 5人.
  const heads = count === total ? `${count}人` : `可战${count}/共${total}人`;
  return [`敌方 ${heads} · 战力 ${formatPower(power)} · 最高 ${topRealm}`];
}

const describeArrival = ({ outboundMonths }: ActiveTaskEntry, count: number) =>
  `共 ${count} 人，预计 ${outboundMonths} 月抵达`;

function planConquest(site: Site): ActionResult<TeamMission> {
  // This has to run before the defenders and the holder are looked up, because both assume that
  // somebody controls the cell. Obstacles whose text is null don't stop the panel from opening.
  const refusal = checkConquest(site, CONQUEST_TEXTS);
  if (refusal) return refusal;
  const { cell, name } = site;
  // A force takes precedence; the local controller is asked only when the owner isn't a known
  // force.
  const holder = getForceDefinition(cell.owner) ?? WorldNpcGenerator.getExistingLocalController(cell.id)!;
  return succeed<TeamMission>({
    title: '派遣征服队伍',
    subject: [name, holder.name],
    situation: { text: describeDefenders(cell).join(' · '), color: palette.cinnabar },
    rule: '战死者不会复生 · 胜利后敌方幸存者逃离，不会加入本宗',
    role: '出征',
    isOpenToGarrisons: true,
    confirmLabel: '确认出征',
    // The month of fighting is added to the total but not to the travel: 2 out and 2 back read as
    // 4, with 5 in all.
    describeTrip: ({ outboundMonths, returnMonths }) =>
      `往返 ${outboundMonths + returnMonths}月 · 交战1月 · 共 ${outboundMonths + returnMonths + 1}月`,
    aftermath: CONQUEST_AFTERMATH,
    dispatch: (ids, options) => TaskDispatchService.dispatchWorldConquest(cell.id, ids, options),
    announce: ({ locationName, durationMonths }, count) =>
      `征服队伍已出发：${locationName}，共 ${count} 人，预计往返及交战 ${durationMonths} 月`,
  });
}

function planGarrison({ cell, name, isOwn }: Site): ActionResult<TeamMission> {
  // Ownership is the sole condition checked here; whatever else may prevent the posting is left to
  // the dispatch call.
  if (!isOwn) return refuse('只能向本宗领地派遣驻守队伍');
  return succeed<TeamMission>({
    title: '派遣驻守队伍',
    subject: [name, '本宗领地'],
    situation: { text: '抵达后长期驻守 · 遭到进攻时自动成为守方', color: palette.jade },
    rule: '驻守不改变地块归属 · 队伍持续留驻，直到玩家主动召回',
    role: '驻守',
    isOpenToGarrisons: true,
    confirmLabel: '确认驻守',
    // Names the way out only, because the team stays at the site until it is recalled.
    describeTrip: ({ outboundMonths }) => `单程 ${outboundMonths}月 · 抵达后持续驻守`,
    dispatch: (ids, options) => TaskDispatchService.dispatchWorldGarrison(cell.id, ids, options),
    announce: (task, count) => `驻守队伍已出发：${task.locationName}，${describeArrival(task, count)}`,
  });
}

function planCaveExpedition(site: Site, caveId: string): ActionResult<TeamMission> {
  const cave = WorldCaveIncidentService.getById(caveId);
  // A cave that no longer exists and one past its protected stage get the same refusal, since
  // optional chaining makes a missing cave fail the comparison too.
  if (cave?.status !== 'protected') return refuse('这座洞府已经无法派队加入');
  // Part months count as whole ones, so 2.3 left shows as 3, and a negative remainder shows as 0.
  const months = Math.max(0, Math.ceil(WorldCaveIncidentService.getRemainingProtectionMonths(cave)));
  return succeed<TeamMission>({
    title: '派遣洞府探索队',
    subject: [cave.name || site.name, `${GRADE_NAMES[cave.grade]}机缘`],
    situation: { text: `护府阵法约 ${months} 月后消散 · 及时抵达的势力将同时进入` },
    rule: '洞府开启后改为按日探索 · 遇到重要物品争夺时可避让或迎战',
    role: '洞府探索',
    confirmLabel: '确认前往',
    limit: WORLD_CAVE_EXPEDITION_MEMBER_LIMIT,
    describeTrip: ({ outboundMonths }) => `单程 ${outboundMonths}月 · 必须在护阵消散前抵达`,
    // The mission holds the id, not a promise that the cave is still open, so time passing before
    // confirmation is for the dispatch call to judge.
    dispatch: (ids, options) => TaskDispatchService.dispatchWorldCaveExpedition(caveId, ids, options),
    announce: (task, count) => `洞府探索队已出发：${describeArrival(task, count)}`,
  });
}

function planInterception({ world, cell, name }: Site, groupId: string): ActionResult<TeamMission> {
  // Groups are looked up only during an active tide. Without one the group is null and falls into
  // the refusal below.
  const group =
    world.beastTide.activeEvent?.status === 'active' ? WorldBeastTideService.getGroup(groupId) : null;
  // The group has to be marching and still on the very cell the panel was opened for. One that has
  // moved on is refused even though it still exists.
  if (group?.status !== 'marching' || group.currentCellId !== cell.id) {
    return refuse('这支兽群已经离开当前位置，无法继续阻击');
  }
  const { speciesName, leaderRealm, minionIds, combatPower } = group;
  return succeed<TeamMission>({
    title: '派遣兽潮阻击队',
    subject: [name, speciesName || '兽群'],
    situation: {
      text: `领头 ${getRealmName(leaderRealm)} · 喽啰 ${minionIds.length}只 · 聚合战力 ${formatPower(combatPower)}`,
      color: palette.cinnabar,
    },
    rule: '兽群无受伤状态：击溃即消灭整群；\n阻击失利后兽群会整顿并沿原路线继续推进',
    role: '兽潮阻击',
    confirmLabel: '确认阻击',
    // The month of fighting and the return are told in words, so the number is the way out alone.
    describeTrip: ({ outboundMonths }) => `单程 ${outboundMonths}月 · 抵达后阻击1月再返宗`,
    dispatch: (ids, options) => TaskDispatchService.dispatchWorldBeastTideIntercept(groupId, ids, options),
    announce: (task, count) => `兽潮阻击队已出发：${describeArrival(task, count)}`,
  });
}

/** Each refuses a target that doesn't suit its purpose. The id is that of the cave or the beast group. */
export const TEAM_MISSIONS: Readonly<
  Record<TeamPurpose, (site: Site, subjectId: string) => ActionResult<TeamMission>>
> = {
  conquest: planConquest,
  garrison: planGarrison,
  cave: planCaveExpedition,
  beast_tide: planInterception,
};
