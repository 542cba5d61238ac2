/*
 * Checks the family tree's layout as data, without drawing anything. Families are written as small
 * records that name parents by key; layOut turns them into members with roster indexes, and two
 * helpers flatten the result into strings. The cases cover a lone member, ancestors, descendants,
 * couples and damaged records.
 */
import { describe, expect, it } from 'vitest';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { createTestMember } from '../../testing';
import { buildMemberFamilyTree, type FamilyTreeLayout } from './MemberFamilyTreeModel';

/**
 * `father` and `mother` are keys of the same family and become roster indexes; the remaining
 * fields go to the member unchanged.
 */
type Fields = Partial<DiscipleRecord> & { father?: string; mother?: string };

/** A person's id and name are their key, and their roster index is their place. `partner` is the centre's. */
function layOut(family: Record<string, Fields>, partner?: string): FamilyTreeLayout {
  const ids = Object.keys(family);
  // An omitted parent arrives as undefined, becomes '' and, not being a key here, gives null,
  // which means no recorded index.
  const indexOf = (id = '') => (ids.includes(id) ? ids.indexOf(id) : null);
  // The own fields are spread last, so a test can override an index directly, such as 99 for
  // somebody who isn't in the roster.
  const persons = Object.entries(family).map(([id, { father, mother, ...fields }]) =>
    createTestMember({
      id,
      name: id,
      gender: 'male',
      age: 20,
      fatherRosterIndex: indexOf(father),
      motherRosterIndex: indexOf(mother),
      ...fields,
    }),
  );
  // The first record of a family is the centre of its tree.
  return buildMemberFamilyTree(
    persons[0],
    persons,
    indexOf,
    persons.find(({ id }) => id === partner) ?? null,
  );
}

const listCards = ({ people }: FamilyTreeLayout) =>
  people.map(({ name, relation, x, y }) => `${name} ${relation} ${Math.round(x)},${y}`);

const listUnions = ({ unions }: FamilyTreeLayout) =>
  unions.map(({ parents, children }) => `${parents.join(' + ')} > ${children.join(' ')}`);

describe('buildMemberFamilyTree', () => {
  it('shows a member without kin alone', () => {
    // The bounds reach past the card's centre by half a card and a margin: 204 / 2 + 30 = 132
    // sideways and 160 / 2 + 40 = 120 up and down.
    expect(layOut({ me: {}, stranger: {} })).toMatchObject({
      people: [{ key: '0:me', x: 0, y: 0 }],
      unions: [],
      centerKey: '0:me',
      hasParents: false,
      childCount: 0,
      bounds: { left: -132, right: 132, top: 120, bottom: -120 },
    });
  });

  it('places two generations of ancestors on both sides, without siblings', () => {
    // Covers the ways a parent can be recorded: by a known index, by an unknown index with or
    // without a name, and by name alone. `elder` would be a third generation up and gets no card.
    const layout = layOut({
      me: { father: 'dad', mother: 'mum' },
      sister: { father: 'dad', mother: 'mum' },
      dad: { father: 'grandpa', motherRosterIndex: 99, motherName: 'expelled' },
      mum: { fatherRosterIndex: 98, motherName: 'outsider' },
      grandpa: { father: 'elder' },
      elder: {},
    });
    // Parents stand 1.08 × 244 = 263.52 from the centre, and grandparents half of that from their
    // child: -263.52 - 131.76 = -395.28 for `grandpa`.
    expect(listCards(layout)).toEqual([
      'me 家谱中心 0,0',
      'dad 父亲 -264,244',
      'grandpa 祖父 -395,488',
      'expelled 祖母 -132,488',
      'mum 母亲 264,244',
      '姓名未录 外祖父 132,488',
      'outsider 外祖母 395,488',
    ]);
    // The grandparents' unions come first, because a person's ancestors are placed before the
    // union that leads to that person.
    expect(listUnions(layout)).toEqual([
      '-2:grandpa + -2:roster:99 > -1:dad',
      '-2:roster:98 + -2:mother:mum > -1:mum',
      '-1:dad + -1:mum > 0:me',
    ]);
  });

  it('groups children by their other parent, the older first, and stops at the grandchildren', () => {
    const layout = layOut(
      {
        me: {},
        wife: {},
        former: {},
        young: { father: 'me', mother: 'wife', age: 5, gender: 'female' },
        old: { father: 'me', mother: 'wife', age: 60 },
        half: { father: 'me', mother: 'former' },
        found: { father: 'me' },
        inLaw: {},
        grandchild: { father: 'old', mother: 'inLaw' },
        tooFar: { father: 'grandchild' },
      },
      'wife',
    );
    // The children need 244 + 244 + 488 + 244 = 1220, as `old` takes two columns with `inLaw`.
    // Centred under a row from 0 to 488, they start at 244 - 610 = -366, which puts `found` in the
    // middle of the first column at -244.
    expect(listCards(layout)).toEqual([
      'me 家谱中心 0,0',
      'wife 道侣 244,0',
      'former 子女另一方家长 488,0',
      'found 儿子 -244,-244',
      'half 儿子 0,-244',
      'old 儿子 244,-244',
      'inLaw 孙辈另一方家长 488,-244',
      'grandchild 孙辈 366,-488',
      'young 女儿 732,-244',
    ]);
    expect(listUnions(layout)).toEqual([
      '1:old + 1:inLaw > 2:grandchild',
      '0:me > 1:found',
      '0:me + 0:former > 1:half',
      '0:me + 0:wife > 1:old 1:young',
    ]);
    // Counts the four children of the centre, not the grandchild.
    expect(layout.childCount).toBe(4);
  });

  it.each([
    ['idle', 'idle', '道侣'],
    ['fallen', 'idle', '缘尽'],
    ['idle', 'fallen', '缘尽'],
  ] as const)('joins a childless couple (%s, %s) as %s', (own, other, relation) => {
    const layout = layOut({ me: { status: own }, wife: { status: other } }, 'wife');
    expect(listCards(layout)[1]).toBe(`wife ${relation} 244,0`);
    // A couple without children still gets a union, with nobody after the arrow, so that a line
    // can join the two.
    expect(listUnions(layout)).toEqual(['0:me + 0:wife > ']);
  });

  it('gives one card to a person who is reached twice, and none to a person who is their own parent', () => {
    const shared = layOut({
      me: { father: 'dad', mother: 'mum' },
      dad: { father: 'a' },
      mum: { father: 'a' },
      a: {},
    });
    expect(shared.people).toHaveLength(4);
    // Both parents point to the same card for `a`, yet each keeps a union of their own.
    expect(listUnions(shared).slice(0, 2)).toEqual(['-2:a > -1:dad', '-2:a > -1:mum']);
    expect(layOut({ me: { father: 'me', mother: 'me' } }).people).toHaveLength(1);
  });
});
