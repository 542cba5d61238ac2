/*
 * Finds who can post commissions to the sect, and from which cells. The owner of each known land
 * cell decides how it is tried: free and player-owned cells as settlements, the others as land of
 * a force. listKnownSourcesSteps drives this and yields between cells, so that a caller can spread
 * the work over time. It pairs each publisher with the cell and its distance, and
 * supportsPrototype then tells whether such a source may offer a given commission.
 */
import { GRADES, type Grade } from '../../base/Grade';
import type { Steps } from '../../core/time/steps';
import { canForcePublishTask } from '../../diplomacy/ForceRelation';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { isOwnCell } from '../../world/cells/cellLookup';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { type ForceRosterMember, isLivingMember } from '../../world/rosters/ForceRosterMember';
import type { SectTaskPrototype, TaskPublisherType } from '../catalog/SectTaskPrototype';
import type { BoardLand } from './BoardLand';
import { PUBLISHER_POSTS, SETTLEMENT_TITLES } from './PublisherTable';

/** A settlement or a force that posts commissions. */
interface Publisher {
  readonly sourceType: TaskPublisherType;
  /** A settlement's cell id, or a force id. */
  readonly sourceId: string;
  /**
   * Keyed by the commission's grade, because a force can have a different member speak for each
   * grade.
   */
  readonly publisherNameByGrade: Readonly<Record<Grade, string>>;
  /** Set only for a force. */
  readonly publisherMemberIdByGrade?: Readonly<Record<Grade, string>>;
  readonly forceDomains: readonly string[];
}

/** A publisher at one of its cells. Work is found around that cell. */
export interface TaskSource extends Publisher {
  readonly anchor: WorldCell;
  /** In steps over land; the largest safe integer across the sea. */
  readonly distanceFromSect: number;
}

const MIN_SETTLEMENT_POPULATION = 20;
/** How far a sect that has seen no land yet knows its neighbours. */
const FIRST_KNOWN_STEPS = 2;

function mapGrades<Value>(getValue: (grade: Grade) => Value): Record<Grade, Value> {
  return Object.fromEntries(GRADES.map(grade => [grade, getValue(grade)])) as Record<Grade, Value>;
}

/**
 * One name serves for all grades. With no domains, a settlement can't be turned down by a
 * commission's excluded domains.
 */
export function createSettlementPublisher(cell: WorldCell, publisherName: string): Publisher {
  return {
    sourceType: isOwnCell(cell) ? 'player_territory_settlement' : 'unowned_settlement',
    sourceId: cell.id,
    publisherNameByGrade: mapGrades(() => publisherName),
    forceDomains: [],
  };
}

function findSettlement({ cells }: BoardLand, cell: WorldCell): Publisher | null {
  if (cells.getResourcePreview(cell).population < MIN_SETTLEMENT_POPULATION) return null;
  const name = cells.getDisplayName(cell);
  // The last character of the cell's name selects the title, and a name whose last character has
  // none makes no publisher.
  const title = SETTLEMENT_TITLES[name.slice(-1)];
  return title ? createSettlementPublisher(cell, `${name}·${title}`) : null;
}

/** The head of the force speaks for a vacant post, and any member when the head is missing too. */
function chooseSpeaker(force: ForceDefinition, roster: readonly ForceRosterMember[], grade: Grade) {
  const posts = PUBLISHER_POSTS[force.type];
  // A post is a pair: the position id first, then the title.
  const findHolder = (of: Grade) => roster.find(({ positionId }) => positionId === posts[of][0]);
  // The last fallback needs a roster that is not empty, which findForce makes sure of before it
  // asks for speakers.
  const { disciple, positionId } = findHolder(grade) ?? findHolder('immortal') ?? roster[0];
  // The title follows the post that the speaker really holds, so a head who stands in for a vacant
  // post is still named as the head. A speaker whose position is not among the posts gets the
  // title of the vacant one.
  const [, title] = Object.values(posts).find(([id]) => id === positionId) ?? posts[grade];
  return { id: disciple.id, name: `${force.name}·${disciple.name}（${title}）` };
}

export function isForceWillingToPublish(force: ForceDefinition): boolean {
  return canForcePublishTask(force, ForceRelationService.getPlayerFavor(force.id));
}

function findForce(forceId: string): Publisher | null {
  const force = getForceDefinition(forceId);
  if (!force || !ForceKnowledgeService.isForceKnown(forceId) || !isForceWillingToPublish(force)) return null;
  // Only the living are passed on, so a post whose holder has died counts as vacant in
  // chooseSpeaker.
  const roster = ForceKnowledgeService.getForceMembers(forceId).filter(isLivingMember);
  if (roster.length === 0) return null;
  const speakers = mapGrades(grade => chooseSpeaker(force, roster, grade));
  return {
    sourceType: force.type === 'escort' ? 'escort_agency' : force.type,
    sourceId: forceId,
    publisherNameByGrade: mapGrades(grade => speakers[grade].name),
    publisherMemberIdByGrade: mapGrades(grade => speakers[grade].id),
    forceDomains: force.domains,
  };
}

function listKnownLand({ world, net, headquarters }: BoardLand): WorldCell[] {
  const seen = [...world.revealedCellIds, ...world.scoutedCellIds].flatMap(id => net.getById(id) ?? []);
  const around = seen.length > 0 ? seen : net.walkFrom([headquarters], undefined, FIRST_KNOWN_STEPS).keys();
  // The set merges cells that were both revealed and scouted, and adds the sect's own land even
  // where neither list has it.
  const known = new Set([...around, ...net.land.filter(isOwnCell)]);
  return [...known].filter(cell => !cell.isWater && cell !== headquarters);
}

/** The settlements first, then the forces. A force is listed once for each of its cells that the sect knows. */
export function* listKnownSourcesSteps(land: BoardLand): Steps<TaskSource[]> {
  const distances = land.net.walkFrom([land.headquarters], ({ isWater }) => !isWater);
  const forces = new Map<string, Publisher | null>();
  const settlementSources: TaskSource[] = [];
  const forceSources: TaskSource[] = [];
  yield;
  for (const anchor of listKnownLand(land)) {
    yield;
    const { owner } = anchor;
    const isSettlement = owner === PLAYER_OWNER || owner === NO_OWNER;
    // Each force is looked up once, however many of its cells are known. The test is `has` because
    // null is a remembered answer too: a check for a missing value would look up an unwilling
    // force again at each cell.
    if (!isSettlement && !forces.has(owner)) forces.set(owner, findForce(owner));
    const publisher = isSettlement ? findSettlement(land, anchor) : forces.get(owner);
    if (!publisher) continue;
    // The walk skips water, so a cell that land does not connect to the headquarters is absent
    // from the map and ranks as the farthest.
    const distanceFromSect = distances.get(anchor) ?? Number.MAX_SAFE_INTEGER;
    (isSettlement ? settlementSources : forceSources).push({ ...publisher, anchor, distanceFromSect });
  }
  return [...settlementSources, ...forceSources];
}

/**
 * An excluded domain rejects a source even when its type is allowed, and a commission without
 * exclusions looks at the type alone.
 */
export function supportsPrototype(source: TaskSource, { sourceRule }: SectTaskPrototype): boolean {
  return (
    sourceRule.allowedSourceTypes.includes(source.sourceType) &&
    !sourceRule.excludedForceDomains?.some(domain => source.forceDomains.includes(domain))
  );
}
