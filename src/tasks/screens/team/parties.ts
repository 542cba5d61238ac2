/*
 * Builds a Party, meaning a header, its members and sometimes a battle lookup, for each sort of
 * group that can be opened on the team screen. Each reader looks up or receives its source,
 * gathers the people, works out a power figure and puts it into the header. Readers return null
 * when their source is gone or finished, and several also do so when nobody is left to show.
 * Readers for a force's people share listForcePeople, which fixes the order and so decides who
 * comes first. Battle lookups are closures over the task or group id, so they ask the combat
 * service afresh on each call.
 */
import { compareIds } from '../../../base/collation';
import type { CaveNpcExpedition } from '../../../events/caves/CaveIncident';
import { DiplomaticAffairService } from '../../../events/trade/DiplomaticAffairService';
import { ForceStrongholdDefenseService } from '../../../expansion/conquest/ForceStrongholdDefenseService';
import { WorldFixedFormationService } from '../../../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { isFallen } from '../../../members/membership';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import {
  calculateTeamFormationPower,
  resolveActiveTeamFormation,
} from '../../../members/stats/TeamFormationService';
import { findCellName } from '../../../world/cells/cellLookup';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { ForceStrongholdService } from '../../../world/forces/ForceStrongholdService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { isKind } from '../../kinds/isKind';
import { TaskDispatchService } from '../../TaskDispatchService';
import { type ActiveTaskEntry, isTaskRecalled } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';
import { WorldRealtimeCombatService } from '../../WorldRealtimeCombatService';
import { formatFigure, type Party, type WorldMemberInfoContext } from './Party';

export const FIGHTING = '交战中';

/**
 * Weight of one point of kill attack when a team's power is estimated outside a battle.
 */
const KILL_ATTACK_POWER = 3;

const CAVE_STATUS_NAMES: Partial<Record<CaveNpcExpedition['status'], string>> = {
  travelling: '赶赴洞府',
  waiting: '等待护阵消散',
  exploring: '洞府争夺中',
};

function summarize(members: readonly DiscipleRecord[], power: number): string {
  return `${members.length}人 · 战力${formatFigure(power)}`;
}

/** The living members of a force that have these ids: the leader, if one is named, and then the strongest first. */
export function listForcePeople(
  forceId: string,
  ids: readonly string[],
  leaderId?: string,
): DiscipleRecord[] {
  // Ids that the force does not know are dropped silently, and a repeated id has no effect.
  // Without a leaderId the first comparison is a tie for everyone, so power decides, and the id
  // comparison settles equal powers.
  const wanted = new Set(ids);
  return ForceKnowledgeService.getForceMembers(forceId)
    .map(({ disciple }) => disciple)
    .filter(person => wanted.has(person.id) && !isFallen(person))
    .sort(
      (a, b) =>
        Number(b.id === leaderId) - Number(a.id === leaderId) ||
        calculateDiscipleCombatPower(b) - calculateDiscipleCombatPower(a) ||
        compareIds(a.id, b.id),
    );
}

/**
 * The order of the checks matters. A fight is reported even for a recalled task, and a recall
 * hides the travelling and returning texts. The kinds are examined last, once the status is known
 * to be "working".
 */
function describeTaskStatus(task: ActiveTaskEntry): string {
  if (task.status === 'fighting') return FIGHTING;
  if (isTaskRecalled(task)) return '已召回';
  if (task.status === 'travelling') return '前往中';
  if (task.status === 'returning') return '返程中';
  if (task.status !== 'working') return '待结算';
  if (isKind(task, 'garrison')) return '驻守中';
  return isKind(task, 'envoy', 'negotiation') ? '会面中' : '执行中';
}

export function readTaskTeam(taskId: string): Party | null {
  const task = TaskRepository.getActiveById(taskId);
  if (!task) return null;
  const members = TaskDispatchService.listAttachedMembers(task);
  // The template is resolved against the current head count, so the result can differ from what
  // the task has stored.
  const formation = resolveActiveTeamFormation(task.teamFormationTemplateId, members.length);
  // Fixed formations belong to a place, so the task's location is used just while the team is
  // there and not recalled. On the road an empty cell id is passed instead.
  const isOnSite = !isTaskRecalled(task) && (task.status === 'working' || task.status === 'fighting');
  const cellId = isOnSite ? task.locationId : '';
  // Kept as a function so that it runs only when no battle snapshot supplies the power. The
  // multiplier applies to the team's power, and the kill attack is added afterwards: 200 with a
  // multiplier of 1.1 and a kill attack of 10 gives 220 + 30 = 250.
  const estimatePower = () =>
    calculateTeamFormationPower(members, formation) *
      WorldFixedFormationService.getCombatPowerMultiplier(cellId, 'player') +
    KILL_ATTACK_POWER * WorldFixedFormationService.getKillAttack(cellId);
  const power =
    WorldRealtimeCombatService.getSnapshotForTask(taskId)?.playerPower ??
    Math.max(1, Math.round(estimatePower()));
  const fixedCount = WorldFixedFormationService.getEffectiveFormations(cellId).length;
  // A missing formation gives undefined and a count of 0 gives false; flatMap removes both, so the
  // joined text may be empty and is then filtered out of the summary.
  const effects = [formation?.name, fixedCount > 0 && `固定阵法×${fixedCount}`]
    .flatMap(name => (name ? `${name} · 生效中` : []))
    .join('　');
  // The task's own combat result takes precedence over that of a routine encounter, and the report
  // appears on the way home.
  const fight = task.combatResult ?? task.routineEncounter?.result;
  const report = task.status === 'returning' && fight ? `战报：${fight.summary}` : '';
  return {
    header: {
      title: members[0] ? `${members[0].name}小队` : '任务队伍',
      subtitle: task.title,
      status: describeTaskStatus(task),
      summary: [summarize(members, power), effects, report].filter(Boolean).join('\n'),
    },
    members,
    task,
    formation,
    getBattleStatus: memberId => WorldRealtimeCombatService.getPlayerCombatantStatus(taskId, memberId),
  };
}

export function readEnemyGroup(groupId: string): Party | null {
  const group = WorldNpcGenerator.getExistingGroup(groupId);
  // Compared with undefined rather than tested for truth, so that a defeat in month 0 still
  // counts.
  if (!group || group.defeatedAtMonth !== undefined) return null;
  const members = group.members.map(({ disciple }) => disciple).filter(person => !isFallen(person));
  // The leader is sought in the whole group, so a fallen one still lends the team its name;
  // otherwise the first living member does.
  const leader = group.members.find(({ isLeader }) => isLeader)?.disciple ?? members[0];
  // A finished battle may still supply the power figure, but it no longer sets the fighting
  // status.
  const battle = WorldRealtimeCombatService.getSnapshotForGroup(groupId);
  return {
    header: {
      title: leader ? `${leader.name}小队` : '敌方队伍',
      subtitle: group.locationName || '野外敌对队伍',
      status: battle && !battle.finished ? FIGHTING : '敌方队伍',
      summary: summarize(members, battle?.enemyPower ?? WorldNpcGenerator.getGroupCombatPower(group)),
    },
    members,
    getBattleStatus: memberId => WorldRealtimeCombatService.getEnemyCombatantStatus(groupId, memberId),
  };
}

export function readCaveExpedition({ forceId, memberIds, status }: CaveNpcExpedition): Party | null {
  // A returned expedition gets an empty list and leaves through the same null as one whose people
  // have all fallen. No leader is passed, so the title names the strongest survivor.
  const members = status === 'returned' ? [] : listForcePeople(forceId, memberIds);
  if (members.length === 0) return null;
  // A plain sum of individual powers, with no formation applied.
  const power = members.reduce((sum, person) => sum + calculateDiscipleCombatPower(person), 0);
  return {
    header: {
      title: `${members[0].name}小队`,
      subtitle: `${getForceDefinition(forceId)?.name ?? '外来宗门'} · 洞府远征`,
      status: CAVE_STATUS_NAMES[status] ?? '返宗途中',
      summary: summarize(members, power),
    },
    members,
  };
}

export function readEnvoys(expeditionId: string): Party | null {
  const expedition = DiplomaticAffairService.getExpedition(expeditionId);
  if (!expedition || expedition.status === 'returned') return null;
  const { forceId, memberIds, envoyName, purpose, status } = expedition;
  // The first id is treated as the envoy: that person heads the list if still living, and the
  // profile below is looked up by the same id.
  const members = listForcePeople(forceId, memberIds, memberIds[0]);
  if (members.length === 0) return null;
  // Without a profile, the title falls back to the name stored on the expedition and the summary
  // to a head count.
  const envoy = DiplomaticAffairService.getEnvoyProfile(forceId, memberIds[0]);
  const errand = purpose === 'trade_collection' ? '贸易采购' : '外交来访';
  return {
    header: {
      title: envoy ? `${envoy.name} · ${envoy.identityName}` : `${envoyName}使团`,
      subtitle: `${getForceDefinition(forceId)?.name ?? '外来势力'} · ${errand}`,
      status: status === 'returning' ? '返程途中' : '来访途中',
      summary: envoy
        ? `${envoy.age}岁　${envoy.spiritRootName}\n${envoy.realmName}　外务${envoy.externalAffairs}`
        : `${members.length}人 · 使团行进中`,
    },
    members,
  };
}

export function readStronghold(strongholdId: string): Party | null {
  const stronghold = ForceStrongholdService.getForceSecondaryStrongholdById(strongholdId);
  if (!stronghold) return null;
  const { forceId, cellId, kind } = stronghold;
  const defense = ForceStrongholdDefenseService.getDefenseSnapshot(strongholdId);
  // Unlike the expedition readers, this one still returns a party when the garrison is empty or
  // there is no defense snapshot; the summary then counts 0 people.
  const members = listForcePeople(forceId, defense?.garrisonMemberIds ?? []);
  const place = findCellName(cellId) ?? '位置未知';
  const kindName = ForceStrongholdService.getForceSecondaryStrongholdKindName(kind);
  return {
    header: {
      title: kind === 'dynasty_city' ? place : place + kindName,
      subtitle: `${getForceDefinition(forceId)?.name ?? '未知势力'} · ${place}`,
      status: '驻防中',
      summary: summarize(members, defense?.garrisonPower ?? 0),
    },
    members,
  };
}

export function readWorldMembers(
  members: readonly DiscipleRecord[],
  context: WorldMemberInfoContext,
): Party | null {
  const [first] = members;
  if (!first) return null;
  // The caller's summary wins, and otherwise the first member alone is described, even when there
  // are several. It is written after the spread so that an undefined summary in the context cannot
  // replace it.
  const summary =
    context.summary ??
    `${getRealmName(first.realm)} · 战力${formatFigure(calculateDiscipleCombatPower(first))}`;
  return { header: { ...context, summary }, members };
}
