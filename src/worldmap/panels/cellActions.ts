import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { BeastTideGroup } from '../../events/beast_tides/WorldBeastTideState';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

export type CellActionKind = 'explore' | 'negotiate' | 'conquer' | 'garrison' | 'build' | 'beast_tide';

/** A button of the cell popup. The label of a disabled one says why. */
export interface CellAction {
  readonly kind: CellActionKind;
  readonly label: string;
  readonly enabled: boolean;
}

/** Shortens a refusal to fit a button: the first row whose words it contains gives the label. */
const NEGOTIATION_REFUSALS = [
  ['妖兽', '无法交涉'],
  ['接壤', '领地未接壤'],
  ['正在处理', '交涉进行中'],
  ['拒绝再次接洽', '暂不接洽'],
] as const;

function offer(kind: CellActionKind, label: string, refusal: string | null = null): CellAction {
  return { kind, label: refusal ?? label, enabled: refusal === null };
}

function getReachRefusal(cells: WorldMapCellData, cell: WorldCell): string | null {
  return WorldConquestCenter.isReachableForPlayerConquest(cells, cell) ? null : '未接壤且无水路';
}

function getNegotiationRefusal({ id }: WorldCell): string | null {
  const reason = TaskDispatchService.getWorldLocalNegotiationUnavailableReason(id);
  if (!reason) return null;
  return NEGOTIATION_REFUSALS.find(([words]) => reason.includes(words))?.[1] ?? '不可交涉';
}

function getWarRefusal(forceId: string): string | null {
  if (ForceSettlementService.isVassal(forceId)) return '本宗附庸';
  if (ForceSettlementService.isPending(forceId)) return '等待结算';
  return ForceDiplomacyService.isAtWar(forceId) ? null : '尚未宣战';
}

export function canIntercept({ status }: BeastTideGroup): boolean {
  return WorldBeastTideService.getActiveEvent()?.status === 'active' && status === 'marching';
}

export function listBeastActions(beasts: BeastTideGroup): CellAction[] {
  const isOmen = WorldBeastTideService.getActiveEvent()?.status === 'omen';
  const label = isOmen ? '兽潮预警' : beasts.status === 'engaged' ? '阻击进行中' : '阻击兽潮';
  return [{ kind: 'beast_tide', label, enabled: canIntercept(beasts) }];
}

export function listScoutedLandActions(): CellAction[] {
  return [offer('explore', '派遣弟子探索')];
}

export function listOwnLandActions({ id }: WorldCell): CellAction[] {
  const refusal = TaskDispatchService.hasActiveWorldGarrison(id) ? '已有驻守' : null;
  return [offer('garrison', '驻 守', refusal), offer('build', '建 造')];
}

export function listControlledLandActions(cells: WorldMapCellData, cell: WorldCell): CellAction[] {
  return [
    offer('negotiate', '交 涉', getNegotiationRefusal(cell)),
    offer('conquer', '征 服', getReachRefusal(cells, cell)),
  ];
}

export function listForceLandActions(cells: WorldMapCellData, cell: WorldCell): CellAction[] {
  return [
    { kind: 'negotiate', label: '交涉未开放', enabled: false },
    offer('conquer', '攻 占', getWarRefusal(cell.owner) ?? getReachRefusal(cells, cell)),
  ];
}
