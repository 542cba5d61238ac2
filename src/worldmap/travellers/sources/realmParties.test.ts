/*
 * Checks realm party markers against a started game, from waiting outside the realm to the way
 * home. The steps build on one another: the party is inspected and tapped, the site is picked, the
 * team is recalled, and finally the realm is closed.
 */
import { expect, it, vi } from 'vitest';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { WorldSecretRealmService } from '../../../events/secret_realms/WorldSecretRealmService';
import { WorldRealtimeCombatService } from '../../../tasks/WorldRealtimeCombatService';
import { enterWorld, findShown, play, readScreen } from '../../../testing';
import { getRealmParty, startRealmGame } from '../../../testing/events/secretRealms';
import { realmParties } from './realmParties';

it('shows the escorts outside an open realm, and a recalled party on its way home', async () => {
  const { realm, opening } = await startRealmGame('training');
  const party = getRealmParty();
  const map = await enterWorld();
  // Lists anew on each call, because the recall changes what the listing returns for the same
  // party.
  const findOwn = () => realmParties.list(map).find(({ camp }) => camp === 'player_side')!;
  const now = GameTimeService.getExactMonth();
  const places = realmParties.list(map).map(({ locate }) => JSON.stringify(locate(now)));
  // As many distinct positions as parties means that no two markers coincide.
  expect(new Set(places).size).toBe(opening.parties.length);
  // The headline counts those left outside: with 2 slots in a party of 5 it reads 3人.
  expect(findOwn().describe()).toMatchObject({ headline: `${5 - party.slots!}人`, status: '洞外护道' });
  findOwn().open();
  await play();
  expect(readScreen()).toEqual(expect.arrayContaining(['本宗 · 秘境队伍', `${realm.name} · 5人`]));

  // The panel is replaced by an empty function, so only the call and its realm id are checked.
  const open = vi.spyOn(map.panels, 'openSecretRealmPanel').mockImplementation(() => {});
  map.layers.secretRealms.pick(realm.x, realm.y)?.();
  expect(open).toHaveBeenCalledWith(realm.id);

  WorldRealtimeCombatService.recallTask(party.taskId!);
  const home = { x: party.originX, y: party.originY };
  expect([findOwn().describe().status, findOwn().route?.points[1]]).toEqual(['召回中', home]);
  // After the full travel time the party must stand at its origin; the comparison allows for
  // rounding in the interpolated position.
  expect(findOwn().locate(now + party.travelMonths).x).toBeCloseTo(home.x);

  expect(findShown(realm.id)).not.toBeNull();
  // Moving entryAt back by 3 spares the test from advancing the clock; the update then takes the
  // site off the map.
  opening.entryAt! -= 3;
  WorldSecretRealmService.update();
  expect(findShown(realm.id)).toBeNull();
});
