/*
 * Decides which buttons a cell's popup offers for each kind of land, and whether they can be
 * pressed. The list functions ask the task, conquest and beast tide rules for a refusal, and its
 * short text replaces the button's label. Nothing is started here; the results are plain data for
 * the card to draw.
 */
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { BeastTideGroup } from '../../events/beast_tides/WorldBeastTideState';
import { type ConquestTexts, checkConquest } from '../../expansion/conquest/checkConquest';
import type { LocalNegotiationObstacle } from '../../tasks/expeditions/localNegotiation';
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

/**
 * Typed by obstacle, so a new obstacle does not compile until it has a label.
 */
const NEGOTIATION_LABELS: Readonly<Record<LocalNegotiationObstacle, string>> = {
  beasts: '无法交涉',
  notAdjacent: '领地未接壤',
  underway: '交涉进行中',
  unwilling: '暂不接洽',
};

/** What disables the button. Of the rest the player learns after a tap on it. */
const CONQUEST_LABELS: ConquestTexts = {
  negotiating: NEGOTIATION_LABELS.underway,
  vassal: '本宗附庸',
  pendingSettlement: '等待结算',
  notAtWar: '尚未宣战',
  outOfReach: '未接壤且无水路',
  unexplored: null,
  owned: null,
  contested: null,
  alreadyThere: null,
  underway: null,
  defeated: null,
  uncontrolled: null,
};

/**
 * The refusal does two jobs: it becomes the label and it disables the button. Null means that
 * nothing stands in the way.
 */
function offer(kind: CellActionKind, label: string, refusal: string | null = null): CellAction {
  return { kind, label: refusal ?? label, enabled: refusal === null };
}

function offerConquest(cells: WorldMapCellData, cell: WorldCell, label: string): CellAction {
  const refusal = checkConquest({ cells, cell, isRevealed: true }, CONQUEST_LABELS);
  // Without a refusal the reason is undefined, which the default parameter turns into null. The
  // comparison with null in offer depends on that to enable the button.
  return offer('conquer', label, refusal?.reason);
}

function getNegotiationRefusal({ id }: WorldCell): string | null {
  const refusal = TaskDispatchService.checkLocalNegotiation(id);
  if (!refusal) return null;
  // A refusal may come without a code and then gets a general label.
  return refusal.code ? NEGOTIATION_LABELS[refusal.code] : '不可交涉';
}

export function canIntercept({ status }: BeastTideGroup): boolean {
  // Both must hold: the event is active and this group is still marching. A group already engaged
  // cannot be intercepted again.
  return WorldBeastTideService.getActiveEvent()?.status === 'active' && status === 'marching';
}

export function listBeastActions(beasts: BeastTideGroup): CellAction[] {
  const isOmen = WorldBeastTideService.getActiveEvent()?.status === 'omen';
  // The omen is tested first, so during it the label is the warning whatever the group's own
  // status. The button is then disabled, since the event is not active.
  const label = isOmen ? '兽潮预警' : beasts.status === 'engaged' ? '阻击进行中' : '阻击兽潮';
  return [{ kind: 'beast_tide', label, enabled: canIntercept(beasts) }];
}

export function listScoutedLandActions(): CellAction[] {
  return [offer('explore', '派遣弟子探索')];
}

export function listOwnLandActions({ id }: WorldCell): CellAction[] {
  // An existing garrison blocks a second one, but building stays on offer.
  const refusal = TaskDispatchService.hasActiveWorldGarrison(id) ? '已有驻守' : null;
  return [offer('garrison', '驻 守', refusal), offer('build', '建 造')];
}

export function listControlledLandActions(cells: WorldMapCellData, cell: WorldCell): CellAction[] {
  // The order counts: the card names its buttons by position, and the territory guide looks for
  // conquest on the right.
  return [offer('negotiate', '交 涉', getNegotiationRefusal(cell)), offerConquest(cells, cell, '征 服')];
}

export function listForceLandActions(cells: WorldMapCellData, cell: WorldCell): CellAction[] {
  // Keeps a disabled button on the left, so that the attack stays in second place here too.
  return [{ kind: 'negotiate', label: '交涉未开放', enabled: false }, offerConquest(cells, cell, '攻 占')];
}
