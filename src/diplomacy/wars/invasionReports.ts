import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { isOwnCell } from '../../world/cells/cellLookup';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { NpcWarRecord } from '../NpcWarRecord';
import { isSiege } from './battles/sieges';

/** Tells the player how an invasion of the sect has ended, now and in the event log. A siege's end is told by itself. */
export function reportInvasionEnd(war: NpcWarRecord): void {
  const { resultSummary: summary, targetCellName: cellName, captured = false } = war;
  if (!summary || isSiege(war)) return;
  const attackerName = getForceDefinition(war.attackerForceId)?.name ?? '敌宗';
  // The summaries of armies that turned back name neither the army nor its target.
  const text = summary.includes(attackerName) ? summary : `${attackerName}来犯${cellName}：${summary}`;
  ToastCenter.show(text, true);
  if (captured && !isOwnCell(war.targetCellId))
    RecordRepository.addMajor('force', 'territory_lost', [cellName, attackerName]);
  else RecordRepository.addMajor('force', 'invasion_ended', [text]);
}
