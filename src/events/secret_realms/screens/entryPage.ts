/*
 * Builds the page on which the player, after the ranking, decides who of the party enters the
 * realm. It shows the slots won, the ranking of all parties and one row for each seat of the team.
 * Taps on the rows change the selection held by the screen, up to the number of slots. Confirming
 * stores the choice through the service, then goes to the next realm that awaits such a decision
 * or, if none does, to the journey.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { getMemberListHeight } from '../../../members/screens/memberList';
import { memberRow } from '../../../members/screens/memberRow';
import {
  type Build,
  buttonRow,
  column,
  fixed,
  grow,
  type Item,
  onTap,
  palette,
  picture,
  row,
  tag,
  wash,
  windowedList,
} from '../../../ui';
import type { SecretRealmParty } from '../SecretRealm';
import { isPlayerParty, SECRET_REALM_MEMBER_LIMIT, secretRealmGrowth } from '../WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import type { PartyScreen } from './RealmScreen';
import {
  caption,
  cornerNote,
  heading,
  inscribedTitle,
  inscription,
  landscape,
  line,
  link,
  remark,
  toggleMember,
} from './realmPieces';
import { getOrderedParties, partyRankingText } from './realmTexts';

/**
 * Spread into the picture's options as well, so width and height here are the size drawn.
 */
const GATE = { path: 'textures/world/secret_realm_gate_v2', width: 90, height: 105 };
const RANK_ROW_HEIGHT = 64;

/**
 * Shows one gate for each slot, so 3 slots give three gates in a row. A party without slots counts
 * as 0 and gets none.
 */
function slotsLandscape(parent: GameNode, screen: PartyScreen): void {
  const { realm, party, attributeName } = screen;
  const { slots = 0 } = party;
  // A function that draws a gate, not a gate itself. That is why the row can be filled with the
  // same value several times and still get separate pictures.
  const gate: Build = slot => picture(slot, GATE.path, { ...GATE, name: 'Gate' });
  const painting = landscape(parent, screen, [
    inscribedTitle(`本宗获得 ${slots} 个名额`, 46),
    slot => row(slot, { gap: 14, justify: 'center' }, Array(slots).fill(gate)),
    inscription(partyRankingText(party)),
  ]);
  cornerNote(painting, `${realm.name} · ${attributeName}洗练`, 'right');
}

/**
 * The own party is set apart by its colour, bold text and ground, which replaces the stripe even
 * in first place.
 */
function rankRow(parent: GameNode, screen: PartyScreen, party: SecretRealmParty, index: number): void {
  const isOwn = isPlayerParty(party);
  const color = isOwn ? palette.jade : palette.ink;
  // The first row is the brightest. Below it the strength alternates, 0.07 at odd and 0.16 at even
  // indexes, to keep neighbouring rows apart.
  const stripe = index === 0 ? wash(palette.goldBright, 0.45) : wash(palette.gold, index % 2 ? 0.07 : 0.16);
  const background = isOwn ? wash(palette.jade, 0.2) : stripe;
  // The tag holds the rank or, for an unranked party, the first character of its name. Spreading
  // the name splits it by code points, so a rare character isn't cut in half.
  const node = row(parent, { name: 'RankRow', padding: { x: 20 }, gap: 20, background }, [
    slot => tag(slot, `${party.rank ?? [...party.name][0]}`, isOwn ? palette.jade : palette.accent),
    grow(line(party.name, { color, bold: isOwn })),
    line(party.slots ? `${party.slots}个名额` : '未参赛', { style: 'detail', color, bold: isOwn }),
  ]);
  onTap(node, () => screen.showParty(party));
}

/**
 * A member who can't enter still gets a row, as a guard, but tapping it explains why instead of
 * selecting.
 */
function entrantRow(parent: GameNode, screen: PartyScreen, member: DiscipleRecord, canEnter: boolean): void {
  const { slots = 0 } = screen.party;
  const value = member[screen.realm.attribute];
  const gain = secretRealmGrowth(value, screen.ceiling);
  // With a value of 40 and a gain of 3 this reads "40 → 43". Guards show the bare value, as they
  // gain nothing.
  const growth = canEnter ? `${value} → ${value + gain}` : value;
  memberRow(parent, member, {
    isChosen: screen.selectedIds.includes(member.id),
    detail: `${getRealmName(member.realm)} · ${screen.attributeName} ${growth}`,
    trailing: canEnter
      ? remark('可入境', palette.jade, `预计 +${gain}`)
      : remark('洞外护道', palette.inkSoft, '境界或状态不符'),
    onPortraitTap: () => screen.showMember(member),
    // The limit is the number of slots won, not the size of the team. With 2 slots a third choice
    // is refused until one is taken back.
    onTap: () =>
      canEnter
        ? toggleMember(screen, member, slots, `本轮最多${slots}人同时入境`)
        : ToastCenter.show('该成员当前不符合入境条件，可留在洞外护道'),
  });
}

/**
 * Several realms may await a decision, so confirming one leads straight to the next.
 */
function enter({ realm, selectedIds, go }: PartyScreen): void {
  // A refused choice ends here, leaving page and selection as they are.
  if (!succeededOrToast(Realms.selectEntrants(realm.id, selectedIds))) return;
  // Asked only after the choice has been stored, so that the answer takes it into account.
  const next = Realms.requiredEntryDecision();
  if (next) Realms.acknowledge(next);
  // Without a next decision the id is undefined and the journey page opens.
  go(next ? 'entry' : 'journey', next?.realm.id);
}

export function entryPage(screen: PartyScreen): Item[] {
  const { realm, opening, party, selectedIds } = screen;
  const members = Realms.getMembers(party);
  // Compared below with includes, which tests identity, so both lists have to hold the same record
  // objects.
  const possible = Realms.listPossibleEntrants(realm, opening);
  const parties = getOrderedParties(opening);
  // The list has a fixed number of seats. Where the party has fewer members, at() gives undefined
  // and the seat is drawn as vacant, which keeps the height reserved below correct.
  const seats = Array.from({ length: SECRET_REALM_MEMBER_LIMIT }, (_, seat): Build => {
    const member = members.at(seat);
    if (!member) return slot => memberRow(slot, null, { vacantName: '本席未派遣成员' });
    return slot => entrantRow(slot, screen, member, possible.includes(member));
  });
  return [
    slot => slotsLandscape(slot, screen),
    heading(
      '各宗名额评定',
      link('查看全部 ›', () => screen.go('parties')),
    ),
    grow(slot =>
      windowedList(slot, {
        count: parties.length,
        rowHeight: RANK_ROW_HEIGHT,
        gap: 4,
        drawCell: (cell, index) => rankRow(cell, screen, parties[index], index),
      }),
    ),
    heading('选择入境成员', line(`已选 ${selectedIds.length}/${party.slots}`, { style: 'label' })),
    fixed(getMemberListHeight(seats.length), slot => column(slot, { justify: 'between' }, seats)),
    slot =>
      column(slot, {}, [
        caption(`其余${members.length - selectedIds.length}人在入口等候，出境后全队返宗`),
        caption('护道人符合境界限制，也可占用名额入境'),
      ]),
    slot =>
      buttonRow(slot, [
        { label: '清空选择', kind: 'plain', run: () => screen.select([]) },
        { label: '确认入境', enabled: selectedIds.length > 0, run: () => enter(screen) },
      ]),
    caption('请先确认入境，本轮各宗同时出境返宗'),
  ];
}
