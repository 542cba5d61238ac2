import { compareIds } from '../../base/collation';
import type { GameSave } from '../../core/save/GameSave';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isDeparted, isUnoccupied } from '../../members/membership';
import {
  type ForceDefinition,
  type ForceType,
  getForceDefinition,
  listForces,
} from '../../world/forces/ForceCatalog';
import type { KunlunEdition } from './KunlunEdition';
import { HOLY_LAND_LEVEL, KUNLUN_BRACKET_SIZE, KUNLUN_HOST_FORCE_ID } from './KunlunTable';

const FIRST_ORGANIZER_ID = 'tianji_shanghui';
const ORGANIZER_TYPE_ORDER: readonly ForceType[] = ['merchant', 'dynasty', 'family', 'sect', 'escort'];

function forceSurvives({ world }: GameSave, forceId: string): boolean {
  const status = world.forceRuntimeById[forceId]?.status;
  return status !== 'defeated' && status !== 'pending_settlement';
}

/** Why no tournament is held any more. */
export function getStopReason(save: GameSave): string | null {
  if (!forceSurvives(save, KUNLUN_HOST_FORCE_ID)) return '昆仑圣地已覆灭，昆仑论道停办';
  return save.sect.level >= HOLY_LAND_LEVEL ? '本宗已晋升圣地，不再参加昆仑论道' : null;
}

function compareOrganizers(a: ForceDefinition, b: ForceDefinition): number {
  return (
    Number(b.id === FIRST_ORGANIZER_ID) - Number(a.id === FIRST_ORGANIZER_ID) ||
    ORGANIZER_TYPE_ORDER.indexOf(a.type) - ORGANIZER_TYPE_ORDER.indexOf(b.type) ||
    b.level - a.level ||
    compareIds(a.id, b.id)
  );
}

/** An organiser keeps the role while it survives. The host steps in when no other force is left. */
export function chooseOrganizer(save: GameSave, currentId: string | undefined): ForceDefinition {
  const current = getForceDefinition(currentId);
  if (current && forceSurvives(save, current.id)) return current;
  const others = listForces().filter(({ id }) => id !== KUNLUN_HOST_FORCE_ID && forceSurvives(save, id));
  return others.sort(compareOrganizers)[0] ?? getForceDefinition(KUNLUN_HOST_FORCE_ID)!;
}

export function getOrganizerText({ organizerForceId }: KunlunEdition): string {
  if (organizerForceId === KUNLUN_HOST_FORCE_ID) return '昆仑圣地发起 · 圣地自行承办';
  const organizer = getForceDefinition(organizerForceId);
  return `昆仑圣地发起 · ${organizer ? `${organizer.name}承办` : '承办方待定'}`;
}

/** Whether a member of another force can be sent somewhere. */
export function isAvailable(member: DiscipleRecord): boolean {
  return !isDeparted(member) && !member.currentTask && isUnoccupied(member);
}

/** A steward of the host, or else any free member but its master. */
export function findEnvoy({ world }: GameSave): DiscipleRecord | null {
  const free = (world.forceRosters?.[KUNLUN_HOST_FORCE_ID] ?? []).filter(({ disciple }) =>
    isAvailable(disciple),
  );
  const envoy =
    free.find(({ positionId }) => positionId === 'sect_steward') ??
    free.find(({ disciple }) => disciple.identity !== 'sect_master');
  return envoy?.disciple ?? null;
}

/**
 * Yields every sect of the division's level, then higher ones until the bracket is full. `countTeams` includes the
 * player's team, and is asked again before each sect.
 */
export function* iterateRivalSects(
  save: GameSave,
  divisionLevel: number,
  countTeams: () => number,
): Generator<ForceDefinition> {
  const sects = listForces()
    .filter(({ type, level }) => type === 'sect' && level >= divisionLevel && level < HOLY_LAND_LEVEL)
    .sort((a, b) => a.level - b.level || compareIds(a.id, b.id));
  for (const sect of sects) {
    if (sect.level > divisionLevel && countTeams() >= KUNLUN_BRACKET_SIZE) return;
    if (forceSurvives(save, sect.id)) yield sect;
  }
}

/** Includes the player's sect, and sects that will turn out to have nobody to send. */
export function countEligibleSects(save: GameSave, divisionLevel: number): number {
  let count = 1;
  for (const _sect of iterateRivalSects(save, divisionLevel, () => count)) count++;
  return count;
}
