/*
 * Offers secret realms and caves to deployment presets through one common interface. Providers
 * turn their own events into opportunities, which are listed by deadline, and a dispatch goes back
 * to the provider that made the offer. Changes in a provider are passed on to the listeners here,
 * which is how an evaluation pass gets requested. Once a team is out, the code also takes its
 * decisions, such as who enters a realm or whether to fight over a cave, provided that the preset
 * allows it. Callers may start with any of the public methods that list, subscribe or process,
 * since these register the built-in providers first.
 */
import { refuse } from '../../base/ActionResult';
import { compareIds } from '../../base/collation';
import { ListenerSet } from '../../base/ListenerSet';
import { once } from '../../base/once';
import { GameTimeService } from '../../core/time/GameTimeService';
import { listForceMembers, restrictTo } from '../../diplomacy/wars/sides';
import {
  type CaveDecision,
  type CaveIncident,
  WORLD_CAVE_EXPEDITION_MEMBER_LIMIT,
} from '../../events/caves/CaveIncident';
import { findOpponent } from '../../events/caves/caveRecords';
import { WorldCaveIncidentService as Caves } from '../../events/caves/WorldCaveIncidentService';
import type { SecretRealm } from '../../events/secret_realms/SecretRealm';
import { sortByNeed } from '../../events/secret_realms/WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../../events/secret_realms/WorldSecretRealmService';
import { isFit } from '../../members/membership';
import { WORLD_SECRET_REALM_TASK_PROTOTYPE } from '../../tasks/catalog/SectTaskCatalog';
import type { DispatchResult, PresetDispatchOptions } from '../../tasks/dispatch/departure';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { type ActiveTaskEntry, isTaskRecalled } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { DianjiangPlatformRepository as Platform } from '../../training/deployment/DianjiangPlatformRepository';
import { isSafeFight, listIds, measureGroup, measureTeam } from './strength';

/**
 * A snapshot of an event that can be joined. It may be outdated by the time it's used, so
 * dispatching relies on its two ids and reads the rest again.
 */
export interface AdventureOpportunity {
  /**
   * Must equal the id under which the provider is registered, because dispatch finds the provider
   * by it.
   */
  readonly providerId: string;
  /** The id of the realm or the cave. */
  readonly id: string;
  readonly cellId: string;
  readonly name: string;
  /** A team must set out before this month and arrive by it. It may have a fraction. */
  readonly deadlineAtMonth: number;
  readonly memberLimit: number;
}

/**
 * Handed on to the provider as it is. The service itself reads just the preset's id, to see
 * whether that preset already has a team out.
 */
interface AdventureOptions {
  readonly teamFormationTemplateId: string | null;
  readonly preset: PresetDispatchOptions;
}

/** A kind of event that a preset can send its team to. */
interface AdventureProvider {
  readonly id: string;
  /**
   * Also called during a dispatch to confirm that an offer still stands, so it has to reflect the
   * current state and leave out events that already have a team.
   */
  listAvailable(): AdventureOpportunity[];
  dispatch(id: string, memberIds: readonly string[], options: AdventureOptions): DispatchResult;
  onChanged(listener: () => void): () => void;
  /**
   * Optional, for kinds of event that need decisions after the team has left.
   */
  processPendingDecisions?(): void;
}

/**
 * Keyed by provider id. Entries are added and not removed, so a provider stays for the rest of the
 * session.
 */
const providers = new Map<string, AdventureProvider>();
const changed = new ListenerSet('WorldAdventureService');

/** Whether a preset sent the team and takes its decisions for the player. */
function decidesAlone(task: ActiveTaskEntry | null): boolean {
  const autonomy = Platform.getPreset(task?.headquartersPresetId ?? '')?.autonomy;
  // Reads the preset's current settings and not those at departure, so switching one of the three
  // off also affects a team that is already out.
  return Boolean(autonomy?.enabled && autonomy.adventure && autonomy.autoResolveAdventure);
}

/**
 * Gives nothing when there is no realm, no current opening or no party of the player in it, so
 * callers can read the state with an optional chain.
 */
function findPlayerParty(realm: SecretRealm | null) {
  const opening = realm && Realms.currentOpening(realm);
  return opening && Realms.playerParty(opening);
}

/** Like the other sects, a preset gives its places to the members who are weakest in what the realm trains. */
function chooseEntrants(realm: SecretRealm): void {
  const party = findPlayerParty(realm);
  // This runs in each pass. Once the entrants are chosen the party leaves this state, so the
  // choice isn't made again.
  if (party?.state !== 'choosing' || !decidesAlone(TaskRepository.getActiveById(party.taskId))) return;
  // The opening exists here, because the party above was found through it.
  const candidates = Realms.listPossibleEntrants(realm, Realms.currentOpening(realm)!);
  // After a refusal the realm asks the player.
  Realms.selectEntrants(realm.id, listIds(sortByNeed(candidates, realm).slice(0, party.slots)));
}

const REALM_PROVIDER: AdventureProvider = {
  id: 'secret_realm',
  listAvailable: () =>
    Realms.list().flatMap(realm => {
      const opening = Realms.currentOpening(realm);
      // A reason means that the player can't send a team now, so the realm isn't offered.
      if (!opening || Realms.dispatchReason(realm, opening)) return [];
      const { id, cellId, name } = realm;
      const memberLimit = WORLD_SECRET_REALM_TASK_PROTOTYPE.memberCountMax;
      return { providerId: 'secret_realm', id, cellId, name, deadlineAtMonth: opening.opensAt, memberLimit };
    }),
  // The arguments pass through in the provider's own order: event id, member ids, options.
  dispatch: (...order) => TaskDispatchService.dispatchWorldSecretRealmExpedition(...order),
  onChanged: listener => Realms.onChanged(listener),
  processPendingDecisions: () => Realms.list().forEach(chooseEntrants),
};

const CAVE_PROVIDER: AdventureProvider = {
  id: 'cave',
  listAvailable() {
    const cave = Caves.getCurrentIncident();
    // Also covers the case of no cave at all, where the status is undefined. A cave that already
    // has the player's team is not offered to a second one.
    if (cave?.status !== 'protected' || Caves.hasActivePlayerTask(cave)) return [];
    if (Caves.getRemainingProtectionMonths(cave) <= 0) return [];
    const { id, cellId, name, opensAtMonth } = cave;
    const memberLimit = WORLD_CAVE_EXPEDITION_MEMBER_LIMIT;
    return [{ providerId: 'cave', id, cellId, name, deadlineAtMonth: opensAtMonth, memberLimit }];
  },
  dispatch: (...order) => TaskDispatchService.dispatchWorldCaveExpedition(...order),
  // Mere progress is left out, since a notification leads to a new evaluation pass and progress
  // doesn't change what a preset could decide.
  onChanged: listener => Caves.onChanged((_, kind) => kind !== 'progress' && listener()),
  // The cave service calls back into the resolver that was set at the start, so the decision
  // itself is made in resolveCaveDecision.
  processPendingDecisions: () => void Caves.tryHandleAutomaticDecision(),
};

/**
 * The order of the checks matters. An open choice of entrants comes before the team's own status,
 * and a team on its way home is shown as returning even if the party's state still says training.
 */
function describeRealmTask({ status }: ActiveTaskEntry, realmId: string): string {
  const state = findPlayerParty(Realms.get(realmId))?.state;
  if (state === 'choosing') return '秘境：选择入境成员';
  if (status === 'returning') return '秘境返宗中';
  if (state === 'training') return '秘境洗炼中';
  return status === 'travelling' ? '秘境赴会中' : '秘境洞口候场';
}

function describeCaveTask({ status }: ActiveTaskEntry, caveId: string): string {
  // A task that waits to be claimed is shown like one on its way back, as the adventure itself is
  // over.
  if (status === 'returning' || status === 'claimable') return '奇遇返宗中';
  // Comes before the checks of the task's status, so a decision that is waiting for the player
  // isn't hidden behind the general exploring text.
  if (Caves.getById(caveId)?.encounter?.state === 'pending') return '奇遇：等待争夺决定';
  if (status === 'fighting') return '奇遇争夺战斗中';
  return status === 'travelling' ? '奇遇赴约中' : '奇遇探索中';
}

/** Lets deployment presets take part in secret realms and caves without the player. */
export class WorldAdventureService {
  /**
   * Runs once, however many public methods call it.
   */
  static readonly ensureStarted = once(() => {
    WorldAdventureService.registerProvider(REALM_PROVIDER);
    // Passed on without its class, so resolveCaveDecision must not use this.
    Caves.setAutomaticDecisionResolver(WorldAdventureService.resolveCaveDecision);
    WorldAdventureService.registerProvider(CAVE_PROVIDER);
  });

  /** Does nothing when there is a provider with that id. */
  static registerProvider(provider: AdventureProvider): void {
    // Returning here also prevents a second subscription, which would notify the listeners twice
    // for one change.
    if (providers.has(provider.id)) return;
    providers.set(provider.id, provider);
    provider.onChanged(() => changed.notify());
  }

  static onChanged(listener: () => void): () => void {
    WorldAdventureService.ensureStarted();
    return changed.add(listener);
  }

  /** The earliest deadline first. */
  static listAvailable(): AdventureOpportunity[] {
    WorldAdventureService.ensureStarted();
    // flatMap builds a new array, so sorting it leaves the providers' own lists alone. Equal
    // deadlines are ordered by id, which keeps the result the same from call to call.
    return [...providers.values()]
      .flatMap(provider => provider.listAvailable())
      .sort((a, b) => a.deadlineAtMonth - b.deadlineAtMonth || compareIds(a.id, b.id));
  }

  static dispatch(
    { providerId, id }: AdventureOpportunity,
    memberIds: readonly string[],
    options: AdventureOptions,
  ): DispatchResult {
    const provider = providers.get(providerId);
    // Looks the event up again instead of trusting the caller's copy, which may come from before
    // another team left.
    const current = provider?.listAvailable().find(opportunity => opportunity.id === id);
    // The deadline itself is already too late: with a deadline of 12.5, a team can leave at 12.4
    // but not at 12.5.
    if (!provider || !current || GameTimeService.getExactMonth() >= current.deadlineAtMonth) {
      return refuse('奇遇入口已关闭或已有队伍赴约');
    }
    // A preset has one team, so it can't take a second commission while the first is still out.
    if (Platform.hasActiveDeployment(options.preset.presetId)) return refuse('编队已有在外任务');
    return provider.dispatch(id, memberIds, options);
  }

  /**
   * A pass calls this before its presets look for new targets, so open decisions are settled
   * first.
   */
  static processPendingDecisions(): void {
    WorldAdventureService.ensureStarted();
    for (const provider of providers.values()) provider.processPendingDecisions?.();
  }

  /** Null for a commission that isn't an adventure. */
  static getTaskStatus(task: ActiveTaskEntry): string | null {
    // The realm is checked first, and a task with neither id gets no adventure status.
    if (task.secretRealmId) return describeRealmTask(task, task.secretRealmId);
    return task.caveIncidentId ? describeCaveTask(task, task.caveIncidentId) : null;
  }

  /** Whether the team contests the cave's treasure. Null leaves the decision to the player. */
  static resolveCaveDecision(cave: CaveIncident, task: ActiveTaskEntry): CaveDecision | null {
    // Recalled teams and teams that are still travelling or already returning decide nothing, and
    // neither do those whose preset leaves such choices to the player.
    if (!decidesAlone(task) || isTaskRecalled(task) || task.status !== 'working') return null;
    const party = findOpponent(cave);
    // Without an opponent there is nothing to contest.
    if (!party) return 'avoid';
    // Counts the force's members who belong to this expedition and are fit. The rest of their sect
    // plays no part in the fight.
    const rivals = restrictTo(listForceMembers(party.forceId), party.memberIds).filter(isFit);
    const team = measureTeam(TaskDispatchService.listAttachedMembers(task), task.teamFormationTemplateId);
    // An expedition with no fit member is avoided and not fought, so an empty group is never
    // measured as an easy win.
    return rivals.length > 0 && isSafeFight(team, measureGroup(rivals)) ? 'fight' : 'avoid';
  }
}
