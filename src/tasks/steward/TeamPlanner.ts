import { compareNames } from '../../base/collation';
import type { Steps } from '../../core/time/steps';
import type { DiscipleRecord } from '../../members/DiscipleRecord';

export interface Candidate {
  readonly member: DiscipleRecord;
  readonly power: number;
  readonly speed: number;
}

/** What a commission asks of its team. */
export interface TeamNeeds {
  readonly memberLimit: number;
  readonly minPower: number;
  /** Set when one member must have a skill. */
  readonly isSkilled?: (member: DiscipleRecord) => boolean;
  /** Whether the team is quick enough for the round trip. */
  readonly canTravel: (members: readonly DiscipleRecord[]) => boolean;
}

type Team = readonly Candidate[];

const byName = (a: Candidate, b: Candidate) => compareNames(a.member.name, b.member.name);
const weakestFirst = (a: Candidate, b: Candidate) => a.power - b.power || byName(a, b);
const strongestFirst = (a: Candidate, b: Candidate) => b.power - a.power || byName(a, b);
const fastestFirst = (a: Candidate, b: Candidate) => b.speed - a.speed || strongestFirst(a, b);

const sumPower = (team: Team) => team.reduce((sum, { power }) => sum + power, 0);
const joinNames = (team: Team) => team.map(({ member }) => member.name).join('|');
const cheapestFirst = (a: Team, b: Team) =>
  sumPower(a) - sumPower(b) || a.length - b.length || compareNames(joinNames(a), joinNames(b));

function isSufficient(team: Team, { minPower, canTravel }: TeamNeeds): boolean {
  return team.length > 0 && sumPower(team) >= minPower && canTravel(team.map(({ member }) => member));
}

/**
 * Gives each commission the weakest team that is enough for it, so that the strong members stay at home. Offers that are
 * too hard come back in every pass, so availability and the other two orders are worked out only when they are needed.
 */
export class TeamPlanner {
  private readonly reserved = new Set<Candidate>();
  private readonly availability = new Map<Candidate, boolean>();
  private readonly strongest: Team;
  private fastest?: Team;
  private weakest?: Team;

  constructor(
    candidates: Team,
    private readonly isAvailable: (member: DiscipleRecord) => boolean,
  ) {
    this.strongest = candidates.toSorted(strongestFirst);
  }

  /** The members, weakest first, who are then not offered again. Null when no team will do. */
  *reserveTeam(needs: TeamNeeds): Steps<DiscipleRecord[] | null> {
    const { isSkilled } = needs;
    const cores = isSkilled
      ? this.strongest.filter(one => isSkilled(one.member) && this.isFree(one, [])).map(one => [one])
      : [[]];
    let best: Team | null = null;
    for (const core of cores) {
      yield;
      const draft = this.draftTeam(core, needs);
      const team = draft && (yield* this.economize(draft, core, needs));
      if (team && (!best || cheapestFirst(team, best) < 0)) best = team;
    }
    for (const candidate of best ?? []) this.reserved.add(candidate);
    return best?.map(({ member }) => member) ?? null;
  }

  private isFree(candidate: Candidate, team: Team): boolean {
    if (this.reserved.has(candidate) || team.includes(candidate)) return false;
    if (!this.availability.has(candidate))
      this.availability.set(candidate, this.isAvailable(candidate.member));
    return this.availability.get(candidate)!;
  }

  /** The strongest members, or the fastest when those are too slow. */
  private draftTeam(core: Team, needs: TeamNeeds): Team | null {
    const strong = this.gather(core, this.strongest, needs);
    if (sumPower(strong) < needs.minPower) return null;
    if (isSufficient(strong, needs)) return strong;
    const fast = this.gather(core, (this.fastest ??= this.strongest.toSorted(fastestFirst)), needs);
    return isSufficient(fast, needs) ? fast : null;
  }

  /** Adds candidates in the given order until the team is sufficient or full, or nobody is left. */
  private gather(core: Team, order: Team, needs: TeamNeeds): Team {
    const team = [...core];
    while (team.length < needs.memberLimit && !isSufficient(team, needs)) {
      const next = order.find(candidate => this.isFree(candidate, team));
      if (!next) break;
      team.push(next);
    }
    return team;
  }

  /** Replaces each member outside the core, strongest first, with the weakest candidate who can stand in. */
  private *economize(draft: Team, core: Team, needs: TeamNeeds): Steps<Team> {
    const weakest = (this.weakest ??= this.strongest.toSorted(weakestFirst));
    let team = draft;
    for (const member of draft.filter(one => !core.includes(one)).sort(strongestFirst)) {
      yield;
      const swapIn = (standIn: Candidate) => team.with(team.indexOf(member), standIn);
      const standIn = weakest.find(
        one => one.power < member.power && this.isFree(one, team) && isSufficient(swapIn(one), needs),
      );
      if (standIn) team = swapIn(standIn);
    }
    return team.toSorted(weakestFirst);
  }
}
