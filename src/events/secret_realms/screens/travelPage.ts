/*
 * Turns the sect's party, or the lack of one, into a column of UI items: tabs, landscape, heading,
 * member list, rules, a one-line forecast and buttons. The party's state drives both the forecast
 * and the choice of buttons, while each member row is judged against the screen's realm and
 * ceiling. Nothing is changed here, as taps are handed back to the screen.
 */
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { memberList } from '../../../members/screens/memberList';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { buttonRow, grow, type Item, type RowButton, summaryStrip } from '../../../ui';
import type { SecretRealmParty } from '../SecretRealm';
import { canEnterSecretRealm } from '../WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import type { RealmScreen } from './RealmScreen';
import {
  detailTabs,
  dispatchButton,
  entryRulesCard,
  growthLandscape,
  heading,
  link,
  locateButton,
} from './realmPieces';
import { describePartyState, formatTeamPower, formatWait, NO_PARTY } from './realmTexts';

/**
 * A member above the realm's limits still gets a normal row, marked as a guard who stays outside
 * the cave.
 */
function describeTraveller(screen: RealmScreen, member: DiscipleRecord): MemberRowStyle {
  const attribute = `${screen.attributeName}${member[screen.realm.attribute]}`;
  const show = () => screen.showMember(member);
  return {
    tag: getRealmName(member.realm),
    detail: `战力${formatTeamPower([member])} · ${attribute}`,
    columns: [canEnterSecretRealm(member, screen.ceiling) ? '符合本境境界限制' : '洞外护道'],
    trailing: link('资料 ›', show),
    onTap: show,
  };
}

function describeProspect(screen: RealmScreen, party: SecretRealmParty): string {
  // Without a recorded start the return counts as starting now, so the wait shown is the full
  // travelMonths.
  const { state, summary, returnStartedAt = screen.now } = party;
  switch (state) {
    case 'travelling':
      return `${formatWait(screen, party.arrivesAt)}后抵达 · 开启时评定名额`;
    case 'waiting':
      return `${formatWait(screen, screen.opening.opensAt)}后开启`;
    case 'returning':
      return `${formatWait(screen, returnStartedAt + party.travelMonths)}后返宗 · ${summary || '返宗前不可另行派遣'}`;
    default:
      return summary || describePartyState(party);
  }
}

function listPartyButtons(screen: RealmScreen, party: SecretRealmParty): (RowButton | false)[] {
  const { state, taskId } = party;
  // Recall ends once the realm has opened. Keeping this test and taskId in constants also lets
  // TypeScript treat taskId as defined inside the button's callback.
  const canRecall = taskId !== undefined && (state === 'travelling' || state === 'waiting');
  return [
    canRecall && {
      label: '召回队伍',
      kind: 'danger',
      run: () => screen.confirmRecall(taskId),
    },
    state === 'choosing'
      ? { label: '选择入境', run: () => screen.go('entry') }
      : { label: '查看队伍', run: () => screen.showParty(party) },
  ];
}

/** The sect's party before the training, or on its way home without gains. */
export function travelPage(screen: RealmScreen): Item[] {
  const { party } = screen;
  // With no party the strip states the entry rule instead, and the dispatch button replaces the
  // party's buttons.
  const prospect = party ? describeProspect(screen, party) : '每队最多5人 · 符合条件的成员方可入境';
  const buttons = party ? listPartyButtons(screen, party) : [dispatchButton(screen)];
  return [
    slot => detailTabs(slot, screen),
    slot => growthLandscape(slot, screen),
    heading(party ? describePartyState(party) : NO_PARTY),
    grow(slot =>
      memberList(slot, {
        members: party ? Realms.getMembers(party) : [],
        emptyText: '选择弟子与护道人，前往秘境争取入境名额。',
        describe: member => describeTraveller(screen, member),
      }),
    ),
    entryRulesCard(),
    slot => summaryStrip(slot, [prospect], { height: 96 }),
    slot => buttonRow(slot, [locateButton(screen), ...buttons]),
  ];
}
