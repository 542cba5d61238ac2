import { GameTimeService } from '../../core/time/GameTimeService';
import type { SecretRealmParty, SecretRealmRound } from '../../events/secret_realms/SecretRealm';
import { WorldSecretRealmService as Realms } from '../../events/secret_realms/WorldSecretRealmService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { type GameOptions, runFrame } from '../headless';
import { addRecruit } from '../members';
import { currentSave } from '../saves';
import { idsOf, playUntil, unwrap } from '../teams';
import { startWarGame } from '../wars';

const PHASES = [
  'announced',
  'travelling',
  'waiting',
  'choosing',
  'training',
  'returning',
  'returned',
] as const;

/** The states of the sect's party, after `announced`, in which none has been sent. */
export type RealmPhase = (typeof PHASES)[number];

/** At this level several other sects attend. */
const SECT_LEVEL = 3;
/** Under the lowest ceiling, and fast enough to arrive in time. */
const TEAM_REALM = 24;

/** The newest realm and its current opening. Ask again after a reload. */
export function getRealmRound(): SecretRealmRound {
  const realm = Realms.list().at(-1)!;
  return { realm, opening: Realms.currentOpening(realm)! };
}

export function getRealmParty(): SecretRealmParty {
  return Realms.playerParty(getRealmRound().opening)!;
}

/** Runs frames, in which no game time passes, until the parties are prepared or ranked. */
export async function finishRealmWork(): Promise<void> {
  while (GameTimeService.isPausedSimulationInProgress() || GameTimeService.isMonthSettlementInProgress()) {
    await runFrame();
  }
}

/** Makes a realm appear now, in a game that has its land and a headquarters. */
export async function announceRealm(): Promise<SecretRealmRound> {
  currentSave().world.secretRealms!.nextAppearanceAt = GameTimeService.getExactMonth();
  Realms.update();
  await finishRealmWork();
  return getRealmRound();
}

export function addRealmTeam(count = 5): DiscipleRecord[] {
  return Array.from({ length: count }, (_, i) =>
    Object.assign(addRecruit({ seed: 700 + i, age: 20 }), { realm: TEAM_REALM, lifespan: 1000 }),
  );
}

export function sendToRealm(team: readonly DiscipleRecord[]): SecretRealmParty {
  unwrap(TaskDispatchService.dispatchWorldSecretRealmExpedition(getRealmRound().realm.id, idsOf([...team])));
  return getRealmParty();
}

/** Fills all the slots of the sect's party. */
export function enterRealm(): void {
  const { realm, opening } = getRealmRound();
  const entrants = Realms.listPossibleEntrants(realm, opening).slice(0, getRealmParty().slots);
  unwrap(Realms.selectEntrants(realm.id, idsOf(entrants)));
}

/** Plays on until the sect's party is in this state, and enters on the way. No notice panel may hold the clock. */
export async function playRealmUntil(phase: SecretRealmParty['state']): Promise<void> {
  const hasCome = (wanted: RealmPhase) => PHASES.indexOf(getRealmParty().state) >= PHASES.indexOf(wanted);
  while (!hasCome(phase)) {
    if (getRealmParty().state === 'choosing') enterRealm();
    await playUntil(() => hasCome(phase) || getRealmParty().state === 'choosing');
    await finishRealmWork();
  }
}

/** Starts a paused game, without a scene, whose first realm is in this phase. No notice has been acknowledged. */
export async function startRealmGame(
  phase: RealmPhase = 'announced',
  options: GameOptions = {},
): Promise<SecretRealmRound & { team: DiscipleRecord[] }> {
  await startWarGame({ sectLevel: SECT_LEVEL, ...options });
  const team = addRealmTeam();
  const round = await announceRealm();
  if (phase !== 'announced') {
    sendToRealm(team);
    await playRealmUntil(phase);
  }
  return { ...round, team };
}
