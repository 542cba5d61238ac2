/*
 * Flattens a settled cave incident into the list of strings that its log entry carries, with a
 * ready-made sentence for the outcome of the main reward.
 */
import type { GameSave } from '../save/GameSave';

type CaveIncident = NonNullable<GameSave['world']['caveIncidents']>[string];

/**
 * The granted flag is tested first, so a reward that was received is reported as such even when
 * the encounter's state is `avoided`.
 */
function describeMainReward(incident: CaveIncident): string {
  const scripture = incident.rewardScriptureName;
  if (incident.rewardGranted) return `主机缘《${scripture}》已收入藏经阁`;
  return incident.encounter?.state === 'avoided' ? `已避让《${scripture}》争夺` : '未取得主机缘';
}

/** The arguments of a settled cave's `world_cave_exploration_settled` entry. */
export function listCaveSettlementArgs(incident: CaveIncident): string[] {
  // `formatCaveSettlement` reads these by index, so the order must not change. An empty string
  // drops its clause from the text.
  return [
    incident.id,
    incident.name,
    incident.grade,
    incident.explorationLingShiReward ?? 0,
    describeMainReward(incident),
    incident.explorationBonusScriptureName ?? '',
    incident.explorationStrengthRank ?? 1,
    incident.explorationParticipantCount ?? 1,
    incident.explorationStrengthMultiplier ?? 1,
    incident.explorationTalismanUsedName ?? '',
  ].map(String);
}
