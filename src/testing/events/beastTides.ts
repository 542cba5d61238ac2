import { GameTimeService } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import { startLeg } from '../../events/beast_tides/BeastTideRules';
import { createGroupSteps } from '../../events/beast_tides/tideBeasts';
import type { BeastTideEvent, BeastTideGroup } from '../../events/beast_tides/WorldBeastTideState';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { CellNet } from '../../world/cells/CellNet';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { passMonths } from '../headless';
import { startSectOfTravellers } from '../journeys';
import { currentSave } from '../saves';
import { getHomeCellId } from '../teams';
import { holdCell } from '../territory';

/** A sect with four strong members and this many cells. `land` lists all but the headquarters, nearest first. */
export async function startSectWithLand(
  count = 10,
): Promise<{ members: DiscipleRecord[]; land: WorldCell[] }> {
  const members = await startSectOfTravellers(4, { lingShi: 1_000_000 });
  for (const member of members) Object.assign(member, { realm: 30, realmCeiling: 60, lifespan: 5000 });
  const cells = WorldMapCellData.shared!;
  const home = cells.getCellById(getHomeCellId())!;
  const around = CellNet.of(cells.getCells()).walkFrom([home], ({ isWater }) => !isWater, 3);
  return { members, land: [...around.keys()].slice(1, count).map(holdCell) };
}

/** Lets the calendar raise a tide, which takes two months and ten cells. */
export async function raiseTide(scale: 'Small' | 'Large' = 'Small'): Promise<void> {
  await passMonths(1);
  currentSave().world.beastTide[`next${scale}EventAtMonth`] = GameTimeService.totalMonths + 1;
  await passMonths(1);
}

/** A small tide that begins next month on these cells, whatever land the sect holds. Its notice has been seen. */
export function sendHerd(route: readonly WorldCell[]): BeastTideGroup {
  const state = currentSave().world.beastTide;
  const month = GameTimeService.totalMonths;
  const event: BeastTideEvent = {
    id: `beast_tide_${state.sequence}`,
    seed: 1,
    scale: 'small',
    noticeAcknowledged: true,
    sectLevelSnapshot: 1,
    createdAtMonth: month,
    beginsAtMonth: month + 1,
    status: 'omen',
    groups: [],
  };
  event.groups.push(finishSteps(createGroupSteps(WorldMapCellData.shared!, event, state.sequence++, route)));
  state.activeEvent = event;
  return event.groups[0];
}

/** A herd that is already marching on the cell, and has met no defence there. */
export function placeHerd(cell: WorldCell, fields: Partial<BeastTideGroup> = {}): BeastTideGroup {
  const group = sendHerd([cell]);
  const month = GameTimeService.totalMonths;
  Object.assign(currentSave().world.beastTide.activeEvent!, { status: 'active', beginsAtMonth: month });
  startLeg(group, month);
  return Object.assign(group, { status: 'marching' }, fields);
}
