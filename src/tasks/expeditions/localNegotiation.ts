import { refuse } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import {
  getLocalControllerNegotiationBlockReason,
  resolveWorldLocalNegotiationPreview,
  type WorldLocalNegotiationPreview,
} from '../../expansion/conquest/WorldLocalNegotiationRules';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { isUnincorporatedLandOwner } from '../../world/cells/WorldCell';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { DispatchResult } from '../dispatch/departure';
import type { LocalNegotiationApproach } from '../TaskEntry';
import { findEnvoy, MAP_NOT_READY, ONE_ENVOY, rollMeeting, sendEnvoy } from './envoyDeparture';
import { createExpeditionId, createExpeditionOffer, findSite, listTasksAt } from './sites';
import { ALREADY_OWNED } from './territory';

export function getWorldLocalNegotiationUnavailableReason(cellId: string): string | null {
  const site = findSite(cellId);
  if (!site) return MAP_NOT_READY;
  if (!site.isRevealed) return '必须先完成该地块的探索';
  if (site.isOwn) return ALREADY_OWNED;
  if (!isUnincorporatedLandOwner(site.cell.owner)) return '正式势力领地暂不支持单格交涉';
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  if (!controller) return '当地掌控者已经不存在';
  const reason = getLocalControllerNegotiationBlockReason(controller, GameTimeService.totalMonths);
  if (reason) return reason;
  if (!WorldConquestCenter.isAdjacentToPlayerTerritory(site.cells, site.cell))
    return '只能交涉与本宗领地接壤的区域';
  return listTasksAt(site, 'world_conquest', 'world_local_negotiation').length > 0
    ? '已有队伍正在处理该地块'
    : null;
}

export function getWorldLocalNegotiationPreview(
  cellId: string,
  envoyId: string,
  approach: LocalNegotiationApproach,
): WorldLocalNegotiationPreview | null {
  const site = findSite(cellId);
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  const envoy = DiscipleRepository.getById(envoyId);
  if (!site || !controller || !envoy) return null;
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
  const reason = getWorldLocalNegotiationUnavailableReason(cellId);
  if (reason) return refuse(reason);
  const envoy = findEnvoy(envoyId);
  if (!envoy.ok) return envoy;
  const site = findSite(cellId);
  const controller = WorldNpcGenerator.getExistingLocalController(cellId);
  const preview = getWorldLocalNegotiationPreview(cellId, envoyId, approach);
  if (!site || !controller || !preview) return refuse('交涉条件已经变化，请重新选择');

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
  return sendEnvoy(offer, envoy.value, preview.offerLingShi);
}
