/*
 * Plans which stored or carried weapon and which art each eligible member should get, and returns
 * only the differences from what they have now. The constructor fixes the candidates and the
 * collected arts; `plan` then builds one pool of free weapons, lets the members who want one
 * choose in turn, and removes each choice from the pool. Arts are settled last, because they must
 * match the weapon that the member ends up with. Nothing is equipped here. Ratings of arts are
 * cached per member, and a shared counter decides when the work pauses for the game loop.
 */
import { compareIds } from '../../base/collation';
import { groupBy } from '../../base/groupBy';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import type { EquipmentInstance } from '../../catalogs/instances/EquipmentInstanceTypes';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import {
  getActiveShentongDefinition,
  type ShentongDefinition,
} from '../../catalogs/shentong/ShentongCatalog';
import type { WeaponType } from '../../catalogs/WeaponType';
import { nextTurn } from '../../engine/Time';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import type { MemberSettingsState } from '../settings/MemberSettingsSection';
import { getMemberSettingsForDisciple } from '../settings/memberRuleGroups';
import { calculateDiscipleCombatPower } from '../stats/CombatPowerService';
import { getEffectiveDiscipleSkill } from '../stats/DiscipleEffectiveStats';
import { getShentongSustainedDamageMultiplier, meetsShentongWudao } from '../techniques/ShentongRules';
import type { AutomaticLoadoutChange } from './automatic/AutomaticLoadoutCommit';
import { isWeaponHeld } from './automatic/heldWeapons';
import { listCollectedShentong } from './LoadoutChoices';
import { canAutoConfigureLoadout, getCarriedWeaponProductId } from './LoadoutRules';
import { compareLoadoutPriority, getLoadoutStanding } from './loadoutPriority';

/** Yields to the game loop after evaluating this many weapons and arts. */
const OPERATIONS_PER_TURN = 320;

/**
 * A mode other than `fill_empty` or `optimize` leaves the weapon alone; such a member is listed
 * only for the choice of an art.
 */
interface Candidate {
  readonly member: DiscipleRecord;
  readonly weaponMode: string;
  readonly choosesShentong: boolean;
}

/** A weapon or an art with its value to a member. */
interface Rated<Value> {
  readonly value: Value;
  readonly id: string;
  readonly score: number;
  /** Whether the member already has it. */
  readonly isOwn: boolean;
}

/** Equal weapons are grouped and in id order, so that a warehouse of thousands costs one rating for each kind. */
type WeaponPool = Map<string, EquipmentInstance[]>;

type BestArts = ReadonlyMap<WeaponType, Rated<ShentongDefinition>>;

/** Ties go to what the member already has, then to the smaller id. */
function beats(a: Rated<unknown>, b: Rated<unknown> | undefined): boolean {
  // The first option rated wins by default, even with a score of 0.
  if (!b) return true;
  if (a.score !== b.score) return a.score > b.score;
  return a.isOwn !== b.isOwn ? a.isOwn : compareIds(a.id, b.id) < 0;
}

/** The members whose weapon or art may be chosen automatically, in priority order. */
function listCandidates(settings: MemberSettingsState | undefined): Candidate[] {
  return DiscipleRepository.listLiving()
    .filter(canAutoConfigureLoadout)
    .map(member => {
      const { autoWeaponMode, autoShentongMode } = getMemberSettingsForDisciple(member, settings);
      return { member, weaponMode: autoWeaponMode, choosesShentong: autoShentongMode === 'optimize' };
    })
    .filter(
      ({ weaponMode, choosesShentong }) =>
        weaponMode === 'fill_empty' || weaponMode === 'optimize' || choosesShentong,
    )
    .sort(({ member: a }, { member: b }) => compareLoadoutPriority(a, b) || compareIds(a.id, b.id));
}

/**
 * A locked or held weapon stays with its bearer in either mode. `fill_empty` looks at the carried
 * product, so a member recorded with a product but no instance still counts as armed.
 */
function wantsWeapon({ member, weaponMode }: Candidate): boolean {
  const carried = getCarriedWeaponProductId(member);
  if (carried && InventoryRepository.isLocked(carried)) return false;
  if (isWeaponHeld(member.equippedWeaponInstanceId)) return false;
  return weaponMode === 'optimize' || (weaponMode === 'fill_empty' && !carried);
}

const isArmed = ({ member }: Candidate) => !!member.equippedWeaponInstanceId;

/**
 * Covers everything about a piece that the power rating reads. Affixes are joined in their stored
 * order, so the same affixes in another order form a second kind, which costs one more rating but
 * changes no result.
 */
const getKind = ({ templateId, quality, affixIds }: EquipmentInstance) =>
  `${templateId}:${quality}:${affixIds.join()}`;

/** Stored weapons, plus those held by members who may be given another. */
function listWeaponPool(candidates: readonly Candidate[]): WeaponPool {
  const pieces = EquipmentInstanceRepository.listStored();
  for (const { member, weaponMode } of candidates) {
    // Only an optimizing member's weapon joins the pool. One carried under another mode is never
    // offered to anybody else.
    const held =
      weaponMode === 'optimize' && EquipmentInstanceRepository.get(member.equippedWeaponInstanceId);
    if (held) pieces.push(held);
  }
  const free = pieces.filter(
    ({ templateId, instanceId }) => !InventoryRepository.isLocked(templateId) && !isWeaponHeld(instanceId),
  );
  // Sorting before grouping puts the smallest id first in each kind, so the piece picked from a
  // kind doesn't depend on storage order.
  return groupBy(
    free.sort((a, b) => compareIds(a.instanceId, b.instanceId)),
    getKind,
  );
}

/**
 * The piece must be the very object that the pool holds: `indexOf` compares identity, and its -1
 * for a stranger would make `splice` drop the last piece. Used-up kinds are deleted, so a pool of
 * size 0 means that no weapon is left.
 */
function takeFromPool(pool: WeaponPool, piece: EquipmentInstance): void {
  const equals = pool.get(getKind(piece))!;
  equals.splice(equals.indexOf(piece), 1);
  if (equals.length === 0) pool.delete(getKind(piece));
}

/**
 * Assigns weapons and arts greedily: each member in turn gets the strongest option left. It yields between choices, so
 * the caller must check that nothing has changed before using the result.
 */
export class CombatLoadoutPlanner {
  private operations = 0;
  private readonly arts = listCollectedShentong();
  /**
   * Keyed by the record object and never cleared, so a planner serves one plan; a later plan needs
   * a new one to see changed skills.
   */
  private readonly bestArts = new Map<DiscipleRecord, BestArts>();
  private readonly candidates: readonly Candidate[];

  constructor(settings?: MemberSettingsState) {
    this.candidates = listCandidates(settings);
  }

  async plan(): Promise<AutomaticLoadoutChange[]> {
    const seekers = this.candidates.filter(wantsWeapon);
    const pool =
      seekers.length > 0 ? listWeaponPool(this.candidates) : new Map<string, EquipmentInstance[]>();
    /** The weapon assigned to each candidate who wants one, or null. */
    const assigned = new Map<Candidate, EquipmentInstance | null>();
    // Members of equal standing are handled together, so that the order within a group can differ
    // from the candidates' order.
    for (const peers of groupBy(seekers, ({ member }) => getLoadoutStanding(member)).values()) {
      // Only the name decides between peers, so none takes a weapon whose bearer has not yet chosen.
      const reserved = new Set(peers.map(({ member }) => member.equippedWeaponInstanceId));
      // Armed peers go first, since a weapon that one of them gives up can then pass to an unarmed
      // peer. If the unarmed went first, they would find all those weapons reserved. The sort is
      // stable, so priority order holds within both halves.
      for (const seeker of peers.toSorted((a, b) => Number(isArmed(b)) - Number(isArmed(a)))) {
        // Lifted before the choice is made. If the member moves to another weapon, the old one is
        // open to later peers; if not, it leaves the pool as the member's own choice.
        reserved.delete(seeker.member.equippedWeaponInstanceId);
        const best = await this.chooseWeapon(seeker, pool, reserved);
        if (best) takeFromPool(pool, best);
        // Null is stored too: it means that the member ends up unarmed, while a missing entry
        // means that the weapon is not to be touched.
        assigned.set(seeker, best);
      }
    }
    const changes: AutomaticLoadoutChange[] = [];
    for (const candidate of this.candidates) {
      const change = await this.toChange(candidate, assigned.get(candidate));
      // A null weapon id is a real change, which disarms the member, so the test is for undefined.
      if (change.weaponInstanceId !== undefined || change.activeShentongId !== undefined)
        changes.push(change);
    }
    return changes;
  }

  /** Null when no usable weapon is left; the member is then disarmed. */
  private async chooseWeapon(
    { member, choosesShentong }: Candidate,
    pool: WeaponPool,
    reserved: ReadonlySet<string | null | undefined>,
  ): Promise<EquipmentInstance | null> {
    // A member who doesn't choose arts keeps the equipped one, which limits the weapons to its
    // type. With no art equipped, all types are open.
    const keptArt = choosesShentong ? null : getActiveShentongDefinition(member.equippedActiveShentongId);
    const bestArts = choosesShentong && pool.size > 0 ? await this.findBestArts(member) : null;
    let best: Rated<EquipmentInstance> | undefined;
    for (const equals of pool.values()) {
      // One piece stands for its whole kind. The member's own comes first, so that an equal weapon
      // with a smaller id can't cause a pointless swap; otherwise it is the first that no waiting
      // peer carries.
      const piece =
        equals.find(each => each.instanceId === member.equippedWeaponInstanceId) ??
        equals.find(each => !reserved.has(each.instanceId));
      if (!piece) continue;
      const { templateId, instanceId, quality, affixIds } = piece;
      const type = getWeaponQipuByProductId(templateId)?.weaponType;
      // The lock is read again because the game runs during the pauses, and the item may have been
      // locked since the pool was built.
      if (!type || InventoryRepository.isLocked(templateId)) continue;
      if (keptArt && keptArt.weaponType !== type) continue;
      if (this.shouldYield()) await nextGameTurn();
      // Each weapon is rated together with the art it would be used with, so a weaker weapon can
      // win through a better art for its type. Without a fitting art it is rated with none.
      const art = bestArts ? bestArts.get(type)?.value : keptArt;
      const power = calculateDiscipleCombatPower(member, {
        weaponProductId: templateId,
        weaponQuality: quality,
        weaponAffixIds: affixIds,
        activeShentongId: art?.id ?? null,
      });
      const isOwn = instanceId === member.equippedWeaponInstanceId;
      const rated = { value: piece, id: instanceId, score: power, isOwn };
      if (beats(rated, best)) best = rated;
    }
    return best?.value ?? null;
  }

  private async toChange(
    { member, choosesShentong }: Candidate,
    assigned: EquipmentInstance | null | undefined,
  ): Promise<AutomaticLoadoutChange> {
    const instanceId = assigned?.instanceId ?? null;
    const isWeaponChanged =
      assigned !== undefined && instanceId !== (member.equippedWeaponInstanceId ?? null);
    // The product carried after the change: the current one if no weapon was sought, none if the
    // search came up empty. Going by the old weapon could pick an art of the wrong type.
    const productId = assigned === undefined ? getCarriedWeaponProductId(member) : assigned?.templateId;
    const type = getWeaponQipuByProductId(productId)?.weaponType;
    const art = choosesShentong && type ? (await this.findBestArts(member)).get(type) : undefined;
    return {
      discipleId: member.id,
      ...(isWeaponChanged ? { weaponInstanceId: instanceId } : {}),
      ...(art && !art.isOwn ? { activeShentongId: art.id } : {}),
    };
  }

  /** The art that adds most to the member's damage, for each type of weapon. */
  private async findBestArts(member: DiscipleRecord): Promise<BestArts> {
    const known = this.bestArts.get(member);
    if (known) return known;
    const best = new Map<WeaponType, Rated<ShentongDefinition>>();
    const wudao = getEffectiveDiscipleSkill(member, 'wudao');
    for (const art of this.arts) {
      if (this.shouldYield()) await nextGameTurn();
      if (!meetsShentongWudao(wudao, art)) continue;
      // The score doesn't depend on a particular weapon, which is why one result per member can
      // serve every weapon of a type.
      const score = getShentongSustainedDamageMultiplier(member, art);
      const rated = { value: art, id: art.id, score, isOwn: art.id === member.equippedActiveShentongId };
      if (beats(rated, best.get(art.weaponType))) best.set(art.weaponType, rated);
    }
    // Stored only once complete, since the loop may pause halfway.
    this.bestArts.set(member, best);
    return best;
  }

  /**
   * Counts across all members, so many short searches pause as often as one long one: the 320th
   * call returns true, then the 640th.
   */
  private shouldYield(): boolean {
    return ++this.operations % OPERATIONS_PER_TURN === 0;
  }
}

/**
 * The promise's own `resolve` is the callback given to `nextTurn`, so the planner resumes when
 * that fires.
 */
function nextGameTurn(): Promise<void> {
  return new Promise(nextTurn);
}
