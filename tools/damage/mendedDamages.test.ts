/*
 * Damages one field of a busy saved game at a time and expects the game to play on, neither
 * refusing the save nor failing. The first row to run builds that game and keeps it as text for
 * the others. Each row then looks up its pattern in the text and damages the first path that
 * matches. The rows share one runner, which is stopped after the last of them.
 */
import { afterAll, expect, it } from 'vitest';
import { DaoPartnerRepository } from '../../src/growth/kinship/DaoPartnerRepository';
import { ShanmenRepository } from '../../src/sect/gate/ShanmenRepository';
import { addRecruit, createTestMember } from '../../src/testing';
import { sendToAuction } from '../../src/testing/events/auctions';
import { createOffer, receiveEnvoy } from '../../src/testing/events/envoys';
import { addChild } from '../../src/testing/family';
import { sendOnJourney } from '../../src/testing/journeys';
import { getSaveText } from '../../src/testing/saves';
import { getForceSeat, listSectIds, sendArmy } from '../../src/testing/wars';
import type { Damage } from './damages';
import { listPlaces } from './places';
import { shrinkWorld } from './shrinkWorld';
import { TrialRunner } from './TrialRunner';

/** Examples of what the load has to repair; `npm run damage` finds more when a record gains fields. */
const MENDED: [pattern: string, kind: Damage['kind']][] = [
  ['time.totalMonths', 'huge'],
  ['records.recent.*.totalMonths', 'huge'],
  ['world.revealedCellIds', 'number'],
  ['world.forceRosters.*.*.disciple.skills', 'null'],
  ['world.forceRosters.*.*.growth.coreBase', 'missing'],
  ['world.forceRosters.*.*.disciple.currentTask', 'number'],
  ['world.npcWars.*.attackerMemberIds', 'null'],
  ['world.auctionEvents.*.invitationExpedition', 'text'],
  ['world.auctionEvents.*.playerExpedition', 'text'],
  ['shanmen.recruits.*.wanderingCultivator.gender', 'number'],
  ['shanmen.recruits.*.wanderingCultivator.talents', 'map'],
  ['offspring.children.*.gender', 'unknown id'],
  ['diplomaticAffairs.requests.*.merchantOfferLines', 'number'],
  ['diplomaticAffairs.requests.*.merchantOfferLines.*.itemName', 'map'],
  ['training.active.*.currentActivity', 'number'],
];

const runner = new TrialRunner();
afterAll(() => runner.stop());

/**
 * Damage goes into records parsed from this text, so no row sees the damage of another.
 */
let busyGame: string | undefined;

/**
 * A pattern without an entry in this save makes its row throw when the place is looked up, so a
 * new row in `MENDED` may need another step here.
 */
async function arrangeBusyGame(): Promise<string> {
  await sendToAuction();
  const [attacker, defender] = listSectIds(3);
  sendArmy(attacker, getForceSeat(defender));
  receiveEnvoy(createOffer([['inventory', 'iron_ore']]));
  ShanmenRepository.registerWanderingCultivator(createTestMember({ id: 'wandering_1', generationSeed: 9e8 }));
  const [traveller, man, woman] = [1, 2, 3].map(i => addRecruit({ seed: 900 + i, age: 20 }));
  sendOnJourney(traveller);
  // Overrides whatever the seeds gave the two recruits.
  [man.gender, woman.gender] = ['male', 'female'];
  addChild(DaoPartnerRepository.addBond([man, woman], 'promotion'), 3);
  return shrinkWorld(getSaveText());
}

it.each(MENDED)('plays on with %s damaged (%s)', async (pattern, kind) => {
  const json = (busyGame ??= await arrangeBusyGame());
  // Only the pattern's own section is walked: `world.npcWars.*.attackerMemberIds` needs just
  // `world`.
  const places = listPlaces(JSON.parse(json), [pattern.split('.')[0]]);
  const [path] = places.find(place => place.pattern === pattern)!.paths;

  expect(await runner.run({ json, damages: [{ path, kind }] })).toEqual({ outcome: 'played' });
});
