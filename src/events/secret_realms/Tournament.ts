/*
 * Decides how many members of each party may enter a realm's opening by letting the parties' teams
 * fight each other. Repeated calls of advance move the checkpoint through four phases: teams are
 * built from copied members, each pair fights once, the teams are sorted, and the places are
 * written back to the real parties. The combat engine is the one piece of progress held outside
 * the checkpoint, so saveMatch has to run before a running match can be resumed from it. The
 * caller stops once the opening is evaluated, because the last step takes the checkpoint off the
 * opening.
 */
import { compareIds } from '../../base/collation';
import { reportError } from '../../base/guard';
import { IndividualCombatEngine } from '../../combat/IndividualCombatEngine';
import { RecordRepository } from '../../core/log/RecordRepository';
import { isNotLater } from '../../core/time/timePoints';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { deriveFinalCombatStats, type FinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import { listPossibleEntrants, requireDecision } from './entry';
import { beginReturn, listAvailableMembers } from './parties';
import type {
  SecretRealmRound,
  SecretRealmTournamentCheckpoint,
  SecretRealmTournamentTeam,
} from './SecretRealm';
import { beginTraining } from './training';
import {
  canEnterSecretRealm,
  getEntrySlots,
  getPlayerParty,
  getSecretRealmCeiling,
  hasLeft,
  isPlayerParty,
  sortByNeed,
} from './WorldSecretRealmRules';

type Team = SecretRealmTournamentTeam;

const ACTOR_STEPS_PER_PIECE = 8;

function createCheckpoint(): SecretRealmTournamentCheckpoint {
  return {
    phase: 'prepare',
    entryAtPending: true,
    partyCursor: 0,
    teams: [],
    left: 0,
    right: 1,
    completedMatches: 0,
    commitCursor: 0,
    totalSlots: 0,
  };
}

/** A match uses up the pills and talismans of the records that it is given. */
function copyForBattle(member: DiscipleRecord): DiscipleRecord {
  // The spread copies only the top level, so both lists need arrays of their own. Otherwise a
  // match would use up the pills and talismans of the record copied from.
  return {
    ...member,
    equippedPillProductIds: [...(member.equippedPillProductIds ?? [])],
    equippedTalismanProductIds: [...(member.equippedTalismanProductIds ?? [])],
  };
}

/** Null, after logging, for a member with whom a match might never end. */
function deriveUsableStats(member: DiscipleRecord): FinalCombatStats | null {
  try {
    const stats = deriveFinalCombatStats(member);
    // NaN and infinity fail here as zero does. Defense is only checked for being finite, so it may
    // be zero.
    const isPositive = (value: number) => Number.isFinite(value) && value > 0;
    const { hp, attack, attackSpeed, defense } = stats;
    if ([hp, attack, attackSpeed].every(isPositive) && Number.isFinite(defense)) return stats;
    throw new Error(`参战成员${member.name}的战斗属性异常`);
  } catch (error) {
    reportError('WorldSecretRealm', error);
    return null;
  }
}

/** Null unless the sect's party took part. */
export function describePlacing({ realm, opening }: SecretRealmRound): string | null {
  const party = getPlayerParty(opening);
  return party?.rank ? `${realm.name}比武：本宗名列第${party.rank}，得${party.slots}个入境名额` : null;
}

/** Sorts the better team first. */
export function compareTeams(a: Team, b: Team): number {
  // A negative result puts a first: with 3 wins against 2, b.wins - a.wins is -1. The id comes
  // last so that equal scores still give the same order after a reload.
  return (
    b.wins - a.wins || b.survivors - a.survivors || b.health - a.health || compareIds(a.partyId, b.partyId)
  );
}

/**
 * The round-robin at a realm's entrance, done in small pieces. All its progress is in the opening's checkpoint, so a
 * new instance goes on where the last one stopped.
 */
export class Tournament {
  readonly checkpoint: SecretRealmTournamentCheckpoint;
  /**
   * Null between matches and in a new instance. The next fight piece then builds it from the
   * checkpoint's battle.
   */
  private engine: IndividualCombatEngine | null = null;

  constructor(private readonly round: SecretRealmRound) {
    // The new checkpoint is stored on the opening at once, so both refer to the same object and
    // later changes need no copying back.
    this.checkpoint = round.opening.tournament ??= createCheckpoint();
    // Older saves lack it. No party has entered before the first place is granted.
    this.checkpoint.entryAtPending ??= this.checkpoint.commitCursor === 0;
  }

  /** Does one piece of work. After the last one, the opening is evaluated. */
  advance(deadline: number): void {
    const { phase } = this.checkpoint;
    if (phase === 'prepare') this.prepareNextTeam();
    else if (phase === 'fight') this.fight(deadline);
    else if (phase === 'rank') this.rank();
    else this.commitNext();
  }

  /** Writes the running match into the checkpoint. */
  saveMatch(): void {
    const { battle } = this.checkpoint;
    // Without an engine, a runtime loaded from the save stays as it is until the match has been
    // rebuilt.
    if (battle && this.engine) battle.runtime = this.engine.syncRuntimeState(battle.runtime, 0);
  }

  /** Members above the ceiling fight too, but a party is ranked only if one of its members may enter. */
  private prepareNextTeam(): void {
    const { checkpoint } = this;
    const { realm, opening } = this.round;
    const partyIndex = checkpoint.partyCursor;
    const party = opening.parties[partyIndex];
    if (!party) {
      checkpoint.phase = 'fight';
      return;
    }
    // Moved on before the early returns below, so a party that gets no team isn't looked at again.
    checkpoint.partyCursor++;
    if (party.state !== 'waiting' || !isNotLater(party.arrivesAt, opening.opensAt)) return;
    const fighters = listAvailableMembers(party)
      .map(copyForBattle)
      .flatMap(member => {
        const stats = deriveUsableStats(member);
        return stats ? { member, stats } : [];
      });
    // Members and stats come from the same filtered list, which keeps their indices parallel.
    // startMatch pairs them by index.
    const members = fighters.map(({ member }) => member);
    const ceiling = getSecretRealmCeiling(realm, opening);
    const eligibleIds = members.filter(member => canEnterSecretRealm(member, ceiling)).map(({ id }) => id);
    if (eligibleIds.length === 0) return;
    const stats = fighters.map(fighter => fighter.stats);
    const score = { wins: 0, survivors: 0, health: 0 };
    checkpoint.teams.push({ partyIndex, partyId: party.id, members, stats, eligibleIds, ...score });
  }

  private fight(deadline: number): void {
    const { checkpoint, engine } = this;
    const { teams, left, right } = checkpoint;
    // With three teams the pairs are 0-1, 0-2 and 1-2; then left is 2 and the matches are over.
    // With one team or none this holds at once.
    if (left >= teams.length - 1) checkpoint.phase = 'rank';
    else if (!engine) this.engine = this.startMatch(teams[left], teams[right]);
    else if (engine.advanceDayChunk(ACTOR_STEPS_PER_PIECE, deadline).snapshot.finished) {
      this.scoreMatch(engine, teams[left], teams[right]);
    }
  }

  private startMatch(left: Team, right: Team): IndividualCombatEngine {
    const { realm, opening } = this.round;
    // A resumed match keeps its saved members, with what they have already used up. A new one
    // copies the team again, so that pills spent in one match are back for the next.
    const { leftMembers, rightMembers, runtime } = (this.checkpoint.battle ??= {
      leftMembers: left.members.map(copyForBattle),
      rightMembers: right.members.map(copyForBattle),
    });
    const match = {
      id: `${realm.id}:${opening.index}:${left.partyId}`,
      startMonth: opening.opensAt,
      outboundMonths: 0,
      locationId: realm.cellId,
    };
    const enemy = { id: right.partyId, members: rightMembers.map(disciple => ({ disciple })) };
    // Both sides share one map keyed by member id, so an id must not occur in both teams.
    const preparedStats = new Map(
      [left, right].flatMap(({ members, stats }) => members.map(({ id }, i) => [id, stats[i]] as const)),
    );
    return new IndividualCombatEngine(match, leftMembers, enemy, runtime, {
      evaluationOnly: true,
      preparedStats,
    });
  }

  private scoreMatch(engine: IndividualCombatEngine, left: Team, right: Team): void {
    const { checkpoint } = this;
    const { outcome, playerAlive, enemyAlive } = engine.getSnapshot();
    // The engine's player side is the left team. Any outcome but a victory counts as a win for the
    // right, so each match gives exactly one win.
    (outcome === 'victory' ? left : right).wins++;
    // A share rather than a count, so that party size doesn't matter: 3 of 5 left standing adds
    // 0.6. A team has at least one member, so this never divides by zero.
    left.survivors += playerAlive / left.members.length;
    right.survivors += enemyAlive / right.members.length;
    left.health += engine.getRemainingHealthRatio('player');
    right.health += engine.getRemainingHealthRatio('enemy');
    checkpoint.completedMatches++;
    // Must go together with the engine, or the next pair would take over this pair's fighters.
    delete checkpoint.battle;
    this.engine = null;
    // With four teams, after 0-3 right reaches 4, so left becomes 1 and right 2.
    if (++checkpoint.right >= checkpoint.teams.length) checkpoint.right = ++checkpoint.left + 1;
  }

  private rank(): void {
    const { checkpoint } = this;
    // Sorts the checkpoint's own array, because commitNext reads the rank from a team's position
    // in it.
    this.round.opening.rankedPartyIds = checkpoint.teams.sort(compareTeams).map(({ partyId }) => partyId);
    checkpoint.phase = 'commit';
  }

  /** The cursor runs over the ranked teams, then over all parties. */
  private commitNext(): void {
    // With 3 teams and 5 parties, cursors 0 to 2 grant places, 3 to 7 go through the parties, and
    // 8 finishes.
    const { checkpoint } = this;
    const { teams, commitCursor } = checkpoint;
    const { parties, opensAt } = this.round.opening;
    const party = parties[commitCursor - teams.length];
    if (commitCursor < teams.length) this.grantSlots(teams[commitCursor], commitCursor + 1);
    else if (!party) this.finish();
    else if (!party.rank && !hasLeft(party)) {
      beginReturn(party, opensAt, '未按时到场或没有符合条件的成员，本轮未入境');
    }
    // Counted only after the step has succeeded. RankingJob takes a cursor of 0 to mean that the
    // entry may still move to a retry.
    checkpoint.commitCursor++;
  }

  private grantSlots({ partyIndex, partyId, wins, eligibleIds }: Team, rank: number): void {
    const { round, checkpoint } = this;
    const party = round.opening.parties[partyIndex];
    if (party?.id !== partyId) return;
    const slots = getEntrySlots(rank);
    Object.assign(party, { rank, wins, matches: checkpoint.teams.length - 1, slots, eligibleIds });
    // The other parties start training right away, while the player's waits for a choice that
    // finish asks for.
    if (!isPlayerParty(party)) {
      const neediest = sortByNeed(listPossibleEntrants(round, party), round.realm).slice(0, slots);
      beginTraining(
        round,
        party,
        neediest.map(({ id }) => id),
      );
    }
    checkpoint.totalSlots += slots;
  }

  private finish(): void {
    const { opening } = this.round;
    opening.totalSlots = this.checkpoint.totalSlots;
    opening.rankingVersion = 1;
    opening.evaluated = true;
    // Only the opening lets go of it. This instance and its job still hold the object and go on
    // using it.
    delete opening.tournament;
    delete opening.evaluationError;
    const party = getPlayerParty(opening);
    // Without a rank, commitNext has already dealt with the player's party and there is nothing to
    // choose.
    if (!party?.rank || party.state !== 'waiting') return;
    RecordRepository.addMajor('affair', 'contest_ended', [describePlacing(this.round)]);
    party.state = 'choosing';
    requireDecision(this.round, party);
  }
}
