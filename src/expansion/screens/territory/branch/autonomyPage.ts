/*
 * Builds the page of switches for what a branch may do on its own. Each switch carries the name of
 * the record field it shows, and a tap writes that field through `setBranchPreference`. The page
 * keeps no state of its own, so positions come from the branch record at each build. Below the
 * cards stand the branch's exploration status and the quota shared by the whole sect.
 */
import { succeededOrToast } from '../../../../core/log/succeededOrToast';
import { card, grow, type Item, palette, row, spacer, tabs, tag, text } from '../../../../ui';
import { PlayerBranchSectService } from '../../../autonomy/PlayerBranchSectService';
import {
  AUTONOMOUS_RANGE,
  AUTONOMOUS_EXPLORATION_GLOBAL_LIMIT as GLOBAL_LIMIT,
  AUTONOMOUS_EXPLORATION_SOURCE_LIMIT as SOURCE_LIMIT,
} from '../../../autonomy/WorldAutonomousRules';
import { WorldTerritoryBuildingService } from '../../../territory/WorldTerritoryBuildingService';
import { line, notice } from '../territoryPieces';
import type { BranchScreen } from './BranchScreen';

const POSITIONS = [
  { id: 'off', label: '关闭' },
  { id: 'on', label: '开启' },
] as const;

/**
 * `as const` keeps each key a literal, so that `branch[key]` is checked as a field of the record.
 */
function listSwitches() {
  const range = AUTONOMOUS_RANGE;
  return [
    {
      key: 'branchAutonomyEnabled',
      title: '自主行动',
      hint: '防御优先响应；探索每六个月派一人，不必等返回。',
    },
    { key: 'branchDefenseEnabled', title: '领地防御', hint: `优先处理${range}格内可稳胜的宗门入侵与兽潮。` },
    {
      key: 'branchExplorationEnabled',
      title: '自主探索',
      hint: `范围${range}格；在外最多${SOURCE_LIMIT}人，全宗门共${GLOBAL_LIMIT}人。`,
    },
    {
      key: 'branchConquestEnabled',
      title: '自主征服',
      hint: `${range}格内征服弱敌；总战力达1.5倍，最强者不弱。`,
    },
  ] as const;
}

export function autonomyPage({ branch, status }: BranchScreen): Item[] {
  const cards = listSwitches().map(({ key, title, hint }): Item => {
    const isOn = branch[key];
    // The tag shows a duty's own setting, even while the master switch is off.
    const isDuty = key !== 'branchAutonomyEnabled';
    // An evaluation is requested only after a successful change, whether it turned the switch on
    // or off.
    const turn = (value: boolean) => {
      const result = WorldTerritoryBuildingService.setBranchPreference(branch.id, key, value);
      if (succeededOrToast(result, { highlight: true })) PlayerBranchSectService.requestImmediateEvaluation();
    };
    return slot =>
      card(slot, { name: `Switch_${key}`, padding: { x: 34, y: 42 }, gap: 18 }, [
        slot =>
          row(slot, { gap: 16 }, [
            line(title, 'heading'),
            isDuty && (slot => tag(slot, isOn ? '已开启' : '已关闭', isOn ? palette.jade : palette.inkSoft)),
            spacer(),
            slot =>
              tabs(slot, POSITIONS, isOn ? 'on' : 'off', position => turn(position === 'on'), {
                width: 300,
                isTicked: true,
                // Tapping the position already chosen writes the same value again, which asks for
                // another evaluation.
                onChosenAgain: () => turn(isOn),
              }),
          ]),
        line(hint, 'detail', palette.inkSoft),
      ]);
  });
  const quota = `全宗门探索 ${status.explorationGlobalCount}/${GLOBAL_LIMIT} 人\n赶路与返程均占名额；满额后按等待先后派遣。`;
  return [
    ...cards,
    notice(status.explorationStatus, palette.accent),
    grow(slot => text(slot, quota, { style: 'caption', wrap: true })),
  ];
}
