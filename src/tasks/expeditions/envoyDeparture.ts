/*
 * Picks out the envoy, fixes the roll that decides its meeting and sends it off with its payment.
 * A caller first gets the envoy from `findEnvoy`, then builds an offer that holds the number from
 * `rollMeeting`, and hands both to `sendEnvoy`, which charges the sect once the team has left.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { fnv1a32 } from '../../base/random';
import { getCurrentSave } from '../../core/save/currentSave';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { WORLD_DIPLOMACY_TASK_PROTOTYPE } from '../catalog/SectTaskCatalog';
import { getDispatchUnavailableReason } from '../dispatch/availability';
import { type DispatchResult, sendTeam } from '../dispatch/departure';
import type { BoardTaskEntry } from '../TaskEntry';

export const ONE_ENVOY = { prototypeId: WORLD_DIPLOMACY_TASK_PROTOTYPE.id, memberCountMaxOverride: 1 };
export const MAP_NOT_READY = '大地图尚未就绪';

/** From 0 to 99. It is fixed at dispatch, so that reloading can't change the outcome. */
export function rollMeeting(taskId: string, purpose: string): number {
  // The purpose is part of the hash, so one task can have separate rolls for separate questions.
  return fnv1a32(`${getCurrentSave()?.setup.seed}:${taskId}:${purpose}`) % 100;
}

export function findEnvoy(envoyId: string): ActionResult<DiscipleRecord> {
  const envoy = DiscipleRepository.getById(envoyId);
  if (!envoy) return refuse('所选使者不存在，请重新选择');
  const reason = getDispatchUnavailableReason(envoy);
  return reason ? refuse(`${envoy.name}${reason}，无法出使`) : succeed(envoy);
}

/** The envoy carries the spirit stones, so they are paid when it sets out. */
export function sendEnvoy(offer: BoardTaskEntry, envoy: DiscipleRecord, lingShi = 0): DispatchResult {
  // With 50 to pay and 30 in the treasury, the shortfall is 20 and nobody leaves. A price of 0
  // skips both this check and the payment.
  const shortfall = lingShi - EconomyRepository.getLingShi();
  if (lingShi > 0 && shortfall > 0) return refuse(`灵石不足，还需${formatNumber(shortfall)}`);
  const result = sendTeam(offer, [envoy.id]);
  // Paying comes after `sendTeam`, so a refused departure costs nothing.
  if (result.ok && lingShi > 0) EconomyRepository.spendLingShi(lingShi);
  return result;
}
