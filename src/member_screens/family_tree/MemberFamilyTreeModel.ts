/*
 * Turns member records into positions for a family tree, without drawing it. KinIndex first makes
 * parents and children findable by roster index. TreeBuilder then measures the descendants from
 * the bottom up, places them from the top down, and adds the ancestors above the centre. The
 * result holds one entry per card, the unions that join cards by key, and the bounds around them
 * all. The data is plain, so a canvas can draw it and tests can compare it.
 */
import { compareIds } from '../../base/collation';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isFallen } from '../../members/membership';

export const FAMILY_CARD_WIDTH = 204;
export const FAMILY_CARD_HEIGHT = 160;
export const FAMILY_ROW_GAP = 244;
/**
 * From centre to centre, which leaves 244 - 204 = 40 between neighbouring cards.
 */
const FAMILY_COLUMN_GAP = 244;

/** The number of generations shown above the centre, and below it. */
const DEPTH = 2;
/**
 * The distance of a parent from the centre, 263.52. It is halved for the grandparents, who stand
 * at about ±395 and ±132 and so are 263.52 apart as well, more than the width of a card.
 */
const PARENT_SPREAD = 1.08 * FAMILY_COLUMN_GAP;
/**
 * Bounds are taken from the centres of cards, so half a card is included: 102 + 30 = 132 and 80 +
 * 40 = 120.
 */
const MARGIN = { x: FAMILY_CARD_WIDTH / 2 + 30, y: FAMILY_CARD_HEIGHT / 2 + 40 };

type Side = 'father' | 'mother';

/**
 * `direction` is the side on which the parent stands, -1 for left. `ofFather` and `ofMother` name
 * the same role one generation higher, by the parent through whom it is reached.
 */
const SIDES = {
  father: { direction: -1, relation: '父亲', ofFather: '祖父', ofMother: '外祖父' },
  mother: { direction: 1, relation: '母亲', ofFather: '祖母', ofMother: '外祖母' },
} as const;

interface FamilyPersonRef {
  readonly id: string;
  /** Null for a parent who is known only from a child's record. */
  readonly member: DiscipleRecord | null;
  readonly name: string;
}

/**
 * A descendant with everything below them, measured but not yet placed.
 */
interface FamilyBranch {
  readonly member: DiscipleRecord;
  readonly generation: number;
  readonly partners: readonly FamilyPersonRef[];
  /** `partnerId` is empty when the other parent is unknown. */
  readonly children: readonly { branch: FamilyBranch; partnerId: string }[];
  /**
   * The room reserved for the whole branch, including partners and descendants, so that
   * neighbouring branches don't overlap.
   */
  readonly width: number;
}

export interface FamilyTreePerson extends Omit<FamilyPersonRef, 'id'> {
  /** The generation and the id, joined by a colon. */
  readonly key: string;
  readonly relation: string;
  /** 0 for the centre, negative for ancestors. */
  readonly generation: number;
  readonly x: number;
  readonly y: number;
}

/** Parents and their shared children, by key. */
export interface FamilyTreeUnion {
  readonly parents: readonly string[];
  readonly children: readonly string[];
}

/** The centre person stands at (0, 0); y points up. */
export interface FamilyTreeLayout {
  readonly people: readonly FamilyTreePerson[];
  readonly unions: readonly FamilyTreeUnion[];
  readonly centerKey: string;
  /**
   * Also true for a parent who is known by name or index alone, since such a parent gets a card
   * too.
   */
  readonly hasParents: boolean;
  readonly childCount: number;
  readonly bounds: Readonly<Record<'left' | 'right' | 'top' | 'bottom', number>>;
}

type RosterIndexOf = (id: string) => number | null;

const refer = (member: DiscipleRecord): FamilyPersonRef => ({ id: member.id, member, name: member.name });

const sumWidths = (children: FamilyBranch['children']) =>
  children.reduce((sum, { branch }) => sum + branch.width, 0);

/** Looks up parents and children, which records name by stable roster index. */
class KinIndex {
  private readonly members = new Map<number | null, DiscipleRecord>();
  /**
   * Has no entry under null, which listChildren relies on: a parent without a roster index gets an
   * empty list and not the children of unknown parents.
   */
  private readonly children = new Map<number | null, DiscipleRecord[]>();

  constructor(
    persons: readonly DiscipleRecord[],
    private readonly rosterIndexOf: RosterIndexOf,
  ) {
    for (const person of persons) {
      const index = rosterIndexOf(person.id);
      if (index !== null) this.members.set(index, person);
      // The set lists a child once even if their record names the same person as father and
      // mother.
      for (const parent of new Set([person.fatherRosterIndex, person.motherRosterIndex])) {
        if (parent !== null) this.children.set(parent, [...(this.children.get(parent) ?? []), person]);
      }
    }
  }

  listChildren(parent: DiscipleRecord): readonly DiscipleRecord[] {
    return this.children.get(this.rosterIndexOf(parent.id)) ?? [];
  }

  findParent(child: DiscipleRecord, side: Side, fallbackPrefix: string = side): FamilyPersonRef | null {
    const index = child[`${side}RosterIndex`] ?? null;
    const name = child[`${side}Name`];
    const member = this.members.get(index);
    if (member) return refer(member);
    if (index === null && !name) return null;
    // Children who name the same missing index share one id, such as `roster:98`, and so one card.
    // A parent known by name alone gets an id made from the child's, so equal names are not taken
    // for the same person.
    const id = index === null ? `${fallbackPrefix}:${child.id}` : `roster:${index}`;
    return { id, member: null, name: name || '姓名未录' };
  }

  /**
   * Expects a child from listChildren(parent), so that a parent who isn't the father must be the
   * mother.
   */
  findOtherParent(child: DiscipleRecord, parent: DiscipleRecord): FamilyPersonRef | null {
    const isFather = child.fatherRosterIndex === this.rosterIndexOf(parent.id);
    return this.findParent(child, isFather ? 'mother' : 'father', 'unknown-parent');
  }
}

/** `lineage` holds the ids on the way from the centre, so that damaged records can't make a person their own kin. */
class TreeBuilder {
  readonly people = new Map<string, FamilyTreePerson>();
  readonly unions: FamilyTreeUnion[] = [];

  constructor(
    private readonly kin: KinIndex,
    private readonly center: DiscipleRecord,
    private readonly currentPartner: DiscipleRecord | null,
  ) {}

  /**
   * Recurses down to the second generation and returns the branch with its width. Nothing can be
   * placed before this is done, because the position of a child depends on the widths of all its
   * siblings.
   */
  measureBranch(member: DiscipleRecord, generation = 0, above: readonly string[] = []): FamilyBranch {
    const lineage = [...above, member.id];
    const offspring = generation < DEPTH ? this.kin.listChildren(member) : [];
    const partners = new Map<string, FamilyPersonRef>();
    const addPartner = (partner: FamilyPersonRef | null) => {
      // Someone on the way down from the centre doesn't become a partner as well. The map keeps
      // one entry for a partner with several children.
      if (partner && !lineage.includes(partner.id)) partners.set(partner.id, partner);
    };
    // Skips a child who is also their own ancestor, which would otherwise repeat the same people.
    // Sorting by partner puts children of the same couple side by side, and the id settles equal
    // ages, so the order doesn't depend on the roster's.
    const children = offspring
      .filter(({ id }) => !lineage.includes(id))
      .map(child => {
        const partner = this.kin.findOtherParent(child, member);
        addPartner(partner);
        return { branch: this.measureBranch(child, generation + 1, lineage), partnerId: partner?.id ?? '' };
      })
      .sort(
        (a, b) =>
          compareIds(a.partnerId, b.partnerId) ||
          b.branch.member.age - a.branch.member.age ||
          compareIds(a.branch.member.id, b.branch.member.id),
      );
    // Added after the children's parents, so a partner who is already there keeps their place and
    // a childless one comes last.
    if (generation === 0 && this.currentPartner) addPartner(refer(this.currentPartner));
    // The wider of the two rows decides: two partners need 3 × 244 = 732, but if the children need
    // 1220, the branch takes 1220.
    const width = Math.max((partners.size + 1) * FAMILY_COLUMN_GAP, sumWidths(children));
    return { member, generation, partners: [...partners.values()], children, width };
  }

  /** Places the branch's member at `x` with the partners to the right, and centres the children below that row. */
  placeBranch(branch: FamilyBranch, x: number): string {
    const { member, generation, partners, children } = branch;
    const key = this.place(refer(member), generation, x, this.nameDescendant(branch));
    const partnerKeys = new Map(
      partners.map((partner, index) => {
        const partnerX = x + (index + 1) * FAMILY_COLUMN_GAP;
        return [partner.id, this.place(partner, generation, partnerX, this.namePartner(partner, generation))];
      }),
    );

    const childKeys = new Map<string, string[]>();
    // The left edge of the children's row, whose middle matches that of the couple's row. With x =
    // 0, two partners and children of 1220, it is (488 - 1220) / 2 = -366.
    let left = x + (partners.length * FAMILY_COLUMN_GAP - sumWidths(children)) / 2;
    for (const { branch: child, partnerId } of children) {
      // Centres the child and their partners in the child's own width. A child with one partner
      // and a width of 488, starting at 122, stands at 122 + (488 - 244) / 2 = 244, with the
      // partner at 488.
      const childX = left + (child.width - child.partners.length * FAMILY_COLUMN_GAP) / 2;
      childKeys.set(partnerId, [...(childKeys.get(partnerId) ?? []), this.placeBranch(child, childX)]);
      left += child.width;
    }

    // Goes through the children's groups first and then the partners left over, who get a union
    // without children. An unknown or left-out partner has no card, so their children hang from
    // the member alone.
    for (const partnerId of new Set([...childKeys.keys(), ...partnerKeys.keys()])) {
      const partnerKey = partnerKeys.get(partnerId);
      const parents = partnerKey ? [key, partnerKey] : [key];
      this.unions.push({ parents, children: childKeys.get(partnerId) ?? [] });
    }
    return key;
  }

  /**
   * Works upwards from a card that is already placed. `branchSide` is missing for the centre and
   * afterwards tells through which parent the line runs, so that labels are seen from the centre.
   */
  placeAncestors(childKey: string, spread: number, branchSide?: Side, below: readonly string[] = []): void {
    const { member: child, generation, x } = this.people.get(childKey)!;
    // A person without a record has no known parents, and the second generation up is the last.
    if (!child || generation <= -DEPTH) return;
    const lineage = [...below, child.id];
    const parents = (['father', 'mother'] as const).flatMap(side => {
      const parent = this.kin.findParent(child, side);
      // Stops a record that names the person themselves, or someone already passed on the way up,
      // from looping.
      if (!parent || lineage.includes(parent.id)) return [];
      const { direction, relation, ofFather, ofMother } = SIDES[side];
      const label = !branchSide ? relation : branchSide === 'father' ? ofFather : ofMother;
      const key = this.place(parent, generation - 1, x + direction * spread, label);
      this.placeAncestors(key, spread / 2, side, lineage);
      return [key];
    });
    if (parents.length > 0) this.unions.push({ parents, children: [childKey] });
  }

  /** A person who is reached twice in one generation keeps the first card. */
  private place(
    { id, member, name }: FamilyPersonRef,
    generation: number,
    x: number,
    relation: string,
  ): string {
    // The generation is part of the key, so intermarried kin can have a card in each generation
    // where they appear.
    const key = `${generation}:${id}`;
    // Subtracted from 0, because negating the centre's row would give -0.
    const y = 0 - generation * FAMILY_ROW_GAP;
    if (!this.people.has(key)) this.people.set(key, { key, member, name, relation, generation, x, y });
    return key;
  }

  private nameDescendant({ member, generation }: FamilyBranch): string {
    if (generation === 0) return '家谱中心';
    if (generation > 1) return '孙辈';
    return member.gender === 'female' ? '女儿' : '儿子';
  }

  private namePartner({ id }: FamilyPersonRef, generation: number): string {
    // A partner in the first generation down is there because of a grandchild, whose other parent
    // they are.
    if (generation > 0) return '孙辈另一方家长';
    if (id !== this.currentPartner?.id) return '子女另一方家长';
    // One fallen partner of the two is enough to change the label.
    return [this.center, this.currentPartner].some(isFallen) ? '缘尽' : '道侣';
  }
}

/** Lays out two generations of a person's ancestors and descendants, with their partners. Siblings are not shown. */
export function buildMemberFamilyTree(
  center: DiscipleRecord,
  persons: readonly DiscipleRecord[],
  rosterIndexOf: RosterIndexOf,
  currentPartner: DiscipleRecord | null,
): FamilyTreeLayout {
  const kin = new KinIndex(persons, rosterIndexOf);
  const tree = new TreeBuilder(kin, center, currentPartner);
  // Has to run before placeAncestors, which looks up the centre's card by this key.
  const centerKey = tree.placeBranch(tree.measureBranch(center), 0);
  tree.placeAncestors(centerKey, PARENT_SPREAD);
  const people = [...tree.people.values()];
  // Holds at least the centre, so the minimum and maximum below are finite.
  const xs = people.map(({ x }) => x);
  const ys = people.map(({ y }) => y);
  return {
    people,
    unions: tree.unions,
    centerKey,
    hasParents: people.some(({ generation }) => generation === -1),
    childCount: kin.listChildren(center).length,
    bounds: {
      left: Math.min(...xs) - MARGIN.x,
      right: Math.max(...xs) + MARGIN.x,
      top: Math.max(...ys) + MARGIN.y,
      bottom: Math.min(...ys) - MARGIN.y,
    },
  };
}
