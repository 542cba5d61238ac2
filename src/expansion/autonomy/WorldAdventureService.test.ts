/*
 * Checks how presets join caves and secret realms without the player, from the choice of a team to
 * the decisions on the spot. Caves are faked by stubbing the cave service around one shared
 * object, while realms run through a real game. The adventure service is exercised both through
 * whole evaluation passes and by direct calls. Its providers are shared by the tests in this
 * module, so anything registered here has to be made harmless afterwards.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { refuse } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { listForceMembers } from '../../diplomacy/wars/sides';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import { WorldCaveIncidentService as Caves } from '../../events/caves/WorldCaveIncidentService';
import { WorldSecretRealmService as Realms } from '../../events/secret_realms/WorldSecretRealmService';
import { TaskRepository } from '../../tasks/TaskRepository';
import { finishRealmWork, getRealmParty, startRealmGame } from '../../testing/events/secretRealms';
import { startSectOfTravellers } from '../../testing/journeys';
import { addAutonomousPreset, runAutonomy } from '../../testing/tasks/autonomy';
import { idsOf, listFreeNeighbors, playUntil, waitForTask } from '../../testing/teams';
import { listSectIds } from '../../testing/wars';
import { DianjiangPlatformRepository as Platform } from '../../training/deployment/DianjiangPlatformRepository';
import { WorldAdventureService as Adventures } from './WorldAdventureService';

const getStatus = (id: string) => Platform.getPreset(id)!.autonomousStatus;

/**
 * Both lookups return the same object, and a dispatched team writes its task id onto it, so later
 * calls see the cave as taken. A second call replaces the stubs with a new cave that has no team.
 */
function openCave(months: number): CaveIncident {
  // Uses the exact month and not the whole one, since a deadline can lie a fraction of a month
  // ahead.
  const [cellId, opensAtMonth] = [listFreeNeighbors()[0].id, GameTimeService.getExactMonth() + months];
  const cave = { id: 'c', name: '古修洞府', cellId, status: 'protected', opensAtMonth } as CaveIncident;
  vi.spyOn(Caves, 'getCurrentIncident').mockReturnValue(cave);
  vi.spyOn(Caves, 'getById').mockReturnValue(cave);
  vi.spyOn(Caves, 'getRemainingProtectionMonths').mockReturnValue(months);
  vi.spyOn(Caves, 'attachPlayerTask').mockImplementation((_, playerTaskId) => {
    Object.assign(cave, { playerTaskId });
  });
  return cave;
}

test('the strongest preset that fits and is in time goes to a cave, and no other', async () => {
  const members = await startSectOfTravellers(8);
  members[7].realm = 20;
  // Makes three presets in this order: six members, one ordinary member, and one member of realm
  // 20. The first breaks the limit of five, and the last is the strongest that fits.
  const [crowd, weak, strong] = [members.slice(0, 6), [members[6]], [members[7]]].map(team =>
    addAutonomousPreset(team, { adventure: true }),
  );
  // A tenth of a month is still open for entry but too short for the journey, so a team within the
  // limit is refused for its travel time.
  openCave(0.1);
  runAutonomy();
  expect([crowd, weak].map(getStatus)).toEqual([
    '古修洞府最多5人，请调整奇遇编队',
    '无法在古修洞府关闭前赶到',
  ]);

  openCave(40);
  // Kept from before the departure, so it's out of date by the time it is used below.
  const [opportunity] = Adventures.listAvailable();
  runAutonomy();
  // A second pass must not send the weaker preset after the first team.
  runAutonomy();
  expect(TaskRepository.listActive()).toMatchObject([
    { headquartersPresetId: strong, title: '第3编队·奇遇·古修洞府' },
  ]);
  expect(getStatus(strong)).toBe('奇遇赴约中');
  const options = { teamFormationTemplateId: null, preset: { presetId: weak } };
  // The service lists the events again on dispatch, so the outdated offer is refused although its
  // object still looks valid.
  expect(Adventures.dispatch(opportunity, [members[6].id], options)).toEqual(
    refuse('奇遇入口已关闭或已有队伍赴约'),
  );
});

test('other events can offer adventures too, each kind under an id of its own', async () => {
  const [member] = await startSectOfTravellers(1);
  openCave(40);
  const wreck = {
    providerId: 'wrecks',
    id: 'w',
    cellId: 'c',
    name: '沉舟',
    deadlineAtMonth: 1,
    memberLimit: 1,
  };
  const provider = {
    id: 'wrecks',
    listAvailable: vi.fn(() => [wreck]),
    dispatch: vi.fn(() => refuse('船已沉没')),
    onChanged: vi.fn(),
  };
  const listener = vi.fn();
  // Subscribing also registers the built-in providers, so the id 'cave' is already taken when the
  // test tries to use it.
  onTestFinished(Adventures.onChanged(listener));
  // A provider stays for good.
  onTestFinished(() => void provider.listAvailable.mockReturnValue([]));
  Adventures.registerProvider(provider);
  Adventures.registerProvider({ ...provider, id: 'cave' });

  // Takes the callback that the service handed to the provider on registration. Calling it must
  // reach the outside listener exactly once.
  const [[announce]] = provider.onChanged.mock.calls;
  announce();
  expect(listener).toHaveBeenCalledOnce();
  // The wreck comes first because its deadline is month 1, long before the cave's. Had the second
  // registration been accepted, the wreck would appear twice.
  expect(Adventures.listAvailable().map(({ providerId }) => providerId)).toEqual(['wrecks', 'cave']);
  const options = { teamFormationTemplateId: null, preset: { presetId: '' } };
  // The provider's own refusal is passed on unchanged, which shows that the service's checks were
  // met first.
  expect(Adventures.dispatch(wreck, [member.id], options)).toEqual(refuse('船已沉没'));
  expect(provider.dispatch).toHaveBeenCalledWith('w', [member.id], options);
});

test("a preset contests a cave's treasure only when it is safe and allowed to decide", async () => {
  const [member] = await startSectOfTravellers(1, { forceRosters: true });
  Object.assign(member, { realm: 20, lifespan: 5000 });
  const id = addAutonomousPreset([member], { adventure: true });
  const cave = openCave(40);
  runAutonomy();
  const [task] = TaskRepository.listActive();
  // The decision is left open unless the team is at work in the cave, so the test waits for that
  // state.
  await waitForTask(task, 'working');
  const [forceId] = listSectIds(1, 12);
  const [rival] = listForceMembers(forceId);
  Object.assign(cave, {
    encounter: { opponentForceId: forceId, state: 'pending' },
    npcExpeditions: [{ forceId, memberIds: [rival.id] }],
  });
  // Changes the same rival each time, so earlier fields stay in force until they are overwritten.
  const decideAgainst = (fields: object) => {
    Object.assign(rival, fields);
    return Adventures.resolveCaveDecision(cave, task);
  };
  // Realm 60 is too strong. Realm 1 while injured leaves nobody fit to fight, which also means
  // avoid. The third step just heals the rival, who keeps realm 1, so the team fights.
  const rivals = [{ realm: 60 }, { realm: 1, status: 'injured' }, { status: 'idle' }];
  expect(rivals.map(decideAgainst)).toEqual(['avoid', 'avoid', 'fight']);
  // With this switch off, the same winnable fight goes to the player: the decision is null and the
  // status says that it is pending.
  Platform.setAutonomy(id, { ...Platform.getPreset(id)!.autonomy, autoResolveAdventure: false });
  expect([decideAgainst({}), Adventures.getTaskStatus(task)]).toEqual([null, '奇遇：等待争夺决定']);
});

test("a preset gives a realm's places to the eligible members who are weakest in its attribute", async () => {
  const { realm, team } = await startRealmGame();
  // Without the change below, the order from the weakest would be 5, 10, 20, 30, 40.
  for (const [place, value] of [30, 5, 20, 10, 40].entries()) team[place][realm.attribute] = value;
  // The weakest member is now above the realm's ceiling, so the places go to those with 10, 20 and
  // 30, as far as there are slots.
  team[1].realm = realm.realmCeiling + 1;
  // Must stay uncalled, because the preset settles the choice without asking the player.
  const askPlayer = vi.fn();
  Realms.onRankingFinished(askPlayer);
  const id = addAutonomousPreset(team, { adventure: true });
  runAutonomy();
  await playUntil(() => getRealmParty().state === 'training');
  await finishRealmWork();
  const { entrantIds, slots } = getRealmParty();
  expect(entrantIds).toEqual(idsOf([team[3], team[2], team[0]]).slice(0, slots));
  expect([getStatus(id), askPlayer.mock.calls]).toEqual(['秘境洗炼中', []]);
});
