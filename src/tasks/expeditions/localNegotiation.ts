/*
 * Decides whether the sect can hold talks about an unincorporated cell, works out the offer and
 * its chance, and sends an envoy to its controller. Dispatch repeats the check, looks up the envoy
 * and takes the price and the chance from the same preview that callers can ask for beforehand.
 * These go into the offer together with the roll, so the task carries the terms of the day of
 * departure.
 */
import { type Refusal, refuse } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { CONQUEST_REFUSALS } from '../../expansion/conquest/checkConquest';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import {
  getLocalControllerNegotiationBlockReason,
  resolveWorldLocalNegotiationPreview,
  type WorldLocalNegotiationPreview,
} from '../../expansion/conquest/WorldLocalNegotiationRules';
import { findSite } from '../../expansion/territory/sites';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { isUnincorporatedLandOwner } from '../../world/cells/WorldCell';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { DispatchResult } from '../dispatch/departure';
import type { LocalNegotiationApproach } from '../TaskEntry';
import { findEnvoy, MAP_NOT_READY, ONE_ENVOY, rollMeeting, sendEnvoy } from './envoyDeparture';
import { createExpeditionId, createExpeditionOffer, listTasksAt } from './offers';

/**
 * `checkLocalNegotiation` itself names the last two. The others can reach a caller through the
 * refusal of the controller. Refusals without a code, such as the one for an unexplored cell, have
 * just a text.
 */
export type LocalNegotiationObstacle = 'beasts' | 'unwilling' | 'notAdjacent' | 'underway';

/** Why there can be no talks about a cell, or null. */
export function checkLocalNegotiation(cellId: string): Refusal<LocalNegotiationObstacle> | null {
  // The first obstacle found is the one reported. An own cell is therefore tested before the test
  // for unincorporated land, so that it gets its own text.
  const site = findSite(cellId);
  if (!site) return refuse(MAP_NOT_READY);
  if (!site.isRevealed) return refuse('必须先完成该地块的探索');
  if (site.isOwn) return refuse(CONQUEST_REFUSALS.owned);
  if (!isUnincorporatedLandOwner(site.cell.owner)) return refuse('正式势力领地暂不支持单格交涉');
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  if (!controller) return refuse('当地掌控者已经不存在');
  const refusal = getLocalControllerNegotiationBlockReason(controller, GameTimeService.totalMonths);
  if (refusal) return refusal;
  if (!WorldConquestCenter.isAdjacentToPlayerTerritory(site.cells, site.cell)) {
    return refuse('只能交涉与本宗领地接壤的区域', 'notAdjacent');
  }
  // A conquest counts as well, so a cell can't be fought over and talked about at the same time.
  return listTasksAt(site, 'conquest', 'negotiation').length > 0
    ? refuse('已有队伍正在处理该地块', 'underway')
    : null;
}

/** The text of `checkLocalNegotiation`. */
export function getWorldLocalNegotiationUnavailableReason(cellId: string): string | null {
  return checkLocalNegotiation(cellId)?.reason ?? null;
}

/**
 * Returns null when the cell, its controller or the envoy can't be found. It doesn't run
 * `checkLocalNegotiation`, so a preview doesn't mean that talks are possible.
 */
export function getWorldLocalNegotiationPreview(
  cellId: string,
  envoyId: string,
  approach: LocalNegotiationApproach,
): WorldLocalNegotiationPreview | null {
  const site = findSite(cellId);
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  const envoy = DiscipleRepository.getById(envoyId);
  if (!site || !controller || !envoy) return null;
  // Both are read at the moment of the call, so the same envoy can get other terms later.
  const [prestige, power] = [EconomyRepository.getShengWang(), SectAdvancementService.getTotalCombatPower()];
  return resolveWorldLocalNegotiationPreview(
    site.cells,
    site.cell,
    controller,
    envoy,
    prestige,
    power,
    approach,
  );
}

export function dispatchWorldLocalNegotiation(
  cellId: string,
  envoyId: string,
  approach: LocalNegotiationApproach,
): DispatchResult {
  const refusal = checkLocalNegotiation(cellId);
  if (refusal) return refusal;
  const envoy = findEnvoy(envoyId);
  if (!envoy.ok) return envoy;
  const site = findSite(cellId);
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  const preview = getWorldLocalNegotiationPreview(cellId, envoyId, approach);
  // The check above returns a refusal or nothing, so the site and the controller are fetched again
  // here and must be tested before use.
  if (!site || !controller || !preview) return refuse('交涉条件已经变化，请重新选择');

  // The id must exist before the offer, because the roll is derived from it.
  const taskId = createExpeditionId(`world-local-negotiation:${cellId}`);
  const offer = createExpeditionOffer(taskId, site, {
    ...ONE_ENVOY,
    sourceType: 'world_local_negotiation',
    targetId: controller.id,
    targetName: controller.name,
    localNegotiationApproach: approach,
    localNegotiationControllerId: controller.id,
    localNegotiationOfferLingShi: preview.offerLingShi,
    localNegotiationSuccessChance: preview.successChance,
    localNegotiationSuccessRoll: rollMeeting(taskId, 'local-negotiation'),
  });
  // A preview with a price of 0 sends the envoy without any payment.
  return sendEnvoy(offer, envoy.value, preview.offerLingShi);
}
