// Plays two games and writes a save to the folder whenever an event is first in one of the states of the event table.

import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { serializeSaveText } from '../../src/core/save/files/SaveText';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { getSecretRealmCeiling } from '../../src/events/secret_realms/WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../../src/events/secret_realms/WorldSecretRealmService';
import { wanderingMerchantSection } from '../../src/events/visitors/WanderingMerchantSection';
import { TaskDispatchService } from '../../src/tasks/TaskDispatchService';
import { bootHeadless, passMonths, startStoredGame } from '../../src/testing/headless';
import { addRecruit } from '../../src/testing/members';
import { getSaveText } from '../../src/testing/saves';
import { idsOf, unwrap } from '../../src/testing/teams';
import { listEventStates } from '../simulation/eventTable';
import { Simulation, type SimulationOptions } from '../simulation/Simulation';
import { readSaveText } from '../simulation/samples/sampleSaves';
import { runAnsweringFrame } from './playDamaged';
import { shrinkWorld } from './shrinkWorld';

/** Long enough for the first tournament and the first wars. */
const YEARS = 50;
const STAGED_YEARS = 8;

const [folder] = process.argv.slice(2);
const awaited = listEventStates();
const write = (name: string, text: string) => writeFileSync(join(folder, `${name}.json`), shrinkWorld(text));

function writeNewMoments(): boolean {
  for (const [name, isReached] of awaited) {
    if (isReached() && awaited.delete(name)) write(name, getSaveText());
  }
  return false;
}

async function play(options: Pick<SimulationOptions, 'mode' | 'startText'>): Promise<string> {
  const months = YEARS * MONTHS_PER_YEAR;
  const game = new Simulation({ months, seed: 1, pursuit: 'alchemy', until: writeNewMoments, ...options });
  const failure = await game.run();
  if (failure) throw new Error(failure);
  return game.saveText;
}

/** The scripted player seldom gets a party into a secret realm, and the merchant comes once or twice a century. */
async function stageRareEvents(): Promise<void> {
  const shutDown = bootHeadless();
  const text = readFileSync(join(folder, 'realm-announced.json'), 'utf8');
  const save = await startStoredGame(serializeSaveText(JSON.parse(text)), { land: true, forceRosters: true });
  wanderingMerchantSection.state.nextArrivalMonth = save.time.totalMonths + 1;
  const realm = Realms.list().find(each => Realms.dispatchReason(each) === null)!;
  const members = [0, 1, 2].map(i => addRecruit({ seed: save.shanmen.seedCounter + i, age: 20 }));
  for (const member of members) member.realm = getSecretRealmCeiling(realm, Realms.currentOpening(realm));
  unwrap(TaskDispatchService.dispatchWorldSecretRealmExpedition(realm.id, idsOf(members)));
  await passMonths(STAGED_YEARS * MONTHS_PER_YEAR, () => {
    if (!GameTimeService.isMonthSettlementInProgress()) writeNewMoments();
    return runAnsweringFrame();
  });
  shutDown();
}

mkdirSync(folder, { recursive: true });
// Only the challenge mode has overlords and invasions; only a sect with land meets beast tides.
write('challenge', await play({ mode: 'challenge' }));
await stageRareEvents();
write('played', await play({ mode: 'relaxed', startText: await readSaveText('territory') }));
if (awaited.size > 0) console.log(`Never reached: ${[...awaited.keys()].join(', ')}`);
