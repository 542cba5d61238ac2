// A new player who does what the screen says. Browser tests run this too, so it must not import vitest.
import { centerOf, GameNode, Label, type Point } from '../../engine';
import { firstReachable, isReachable, shownNodes, texts } from '../../shell/debug/screenReader';
import { findFreePoint } from '../../shell/debug/visitCell';
import { findOpenMap } from '../../shell/debug/visitTeam';
import type { WorldMapTilePreview } from '../../worldmap/WorldMapTilePreview';
import { chooseTalks, type Talks } from './chooseTalks';

type Test = (node: GameNode) => boolean;

const named =
  (pattern: RegExp): Test =>
  ({ name }) =>
    pattern.test(name);
const saying =
  (pattern: RegExp): Test =>
  node =>
    pattern.test(node.getComponent(Label)?.text ?? '');
const find = (test: Test, root?: GameNode) => shownNodes(root).find(test);
const reach = (test: Test, root?: GameNode) => firstReachable(shownNodes(root).filter(test));

/** Where the guide lights a whole window and leaves the choice to the player: the first hint that matches decides. */
const CHOICES: readonly [hint: RegExp, choose: (window: GameNode) => GameNode | undefined][] = [
  [/选择一份可用的/, window => reach(named(/^Recipe_/), window)],
  [/点击下一页查找/, window => reach(saying(/^下一页/), window)],
  [/技艺合适/, window => reach(saying(/^选择$/), window)],
  [/选择山峰和可用成员/, window => reach(named(/^PickerMember_/), window)],
  [
    /选择有战力的/,
    window =>
      find(saying(/^出 征$/), window) && !find(saying(/^已选 0/), window)
        ? reach(named(/^Dispatch$/), window)
        : pickNextMember(window),
  ],
  [/核对出征风险/, window => reach(named(/^Confirm$/), window)],
  [
    /选择出征成员/,
    window => reach(named(find(saying(/^至少选择/), window) ? /^SelectAll$/ : /^Confirm$/), window),
  ],
  [/关闭此窗/, window => dismiss(window)],
  [
    /选择需要的丹药/,
    window =>
      (find(saying(/本次不消耗丹药/), window) && reach(saying(/^库存：[1-9]/), window)) ||
      reach(saying(/^确认(突破|渡劫)$/), window),
  ],
];

/** Adds one member after the other to a team, and sends it when all are in. */
function pickNextMember(window: GameNode): GameNode | undefined {
  const count = Number(/^已选 (\d+)/.exec(texts(window).find(text => text.startsWith('已选')) ?? '')?.[1]);
  const rows = shownNodes(window).filter(named(/^Member_/));
  return rows[count] ? firstReachable([rows[count]]) : reach(named(/^Dispatch$/), window);
}

/** Gets rid of a notice or a result. One that can't be put off gets its first answer. */
function dismiss(window: GameNode): GameNode | undefined {
  return (
    reach(saying(/^(知\s?晓|确\s?定|关\s?闭|取\s?消)$/), window) ??
    reach(named(/^(AcknowledgeButton|LaterButton|CloseButton|Cancel)$/), window) ??
    reach(node => node.minTapHeight > 0, window)
  );
}

/** How the player means to win the sect's first new cell, which the quest leaves open. */
let plan: Talks | null = null;

function chooseTalkStep(window: GameNode, { envoy, approach }: Talks): GameNode | undefined {
  if (find(saying(/^请选择一名使者/), window))
    return reach(named(new RegExp(`^Member_${envoy.id}$`)), window);
  const isChosen = find(saying(new RegExp(approach.summary)), window);
  return reach(isChosen ? named(/^Confirm$/) : saying(new RegExp(`^${approach.name}$`)), window);
}

/** Time has to pass while nobody would talk. */
function chooseCell(map: WorldMapTilePreview): GameNode | Point | undefined {
  plan = chooseTalks(cell => findFreePoint(map, cell) !== undefined);
  return plan ? findFreePoint(map, plan.cell) : find(named(/^TimeSpeedHit_2$/));
}

function chooseTarget(): GameNode | Point | undefined {
  const dialogue = find(named(/^DialogueBlocker$/));
  if (dialogue) return dialogue;
  const hint = texts(find(named(/^(GuideActionHint|MainQuestHint)$/)) ?? find(named(/^BottomNav$/)))
    .join()
    .replaceAll('\n', '');
  const highlight = find(named(/^GuideHighlight$/));
  const window = shownNodes().findLast(named(/^Popup$/));
  if (highlight) {
    const isWholeWindow = window && highlight.height > 400;
    return isWholeWindow ? CHOICES.find(([words]) => words.test(hint))?.[1](window) : highlight;
  }
  if (window) {
    const isForTalks = plan && find(named(/^WorldLocalNegotiationDispatchPanel$/), window);
    return isForTalks ? chooseTalkStep(window, plan!) : dismiss(window);
  }
  if (/关闭成员面板/.test(hint)) return reach(named(/^CloseButton$/));
  const talk = find(named(/^WorldCellInfoPanel$/)) && reach(saying(/^交 涉$/));
  if (talk) return talk;
  const isGuided = find(named(/^SkipMainQuestGuide$/)) && !/再次点击主线任务继续/.test(hint);
  if (!isGuided)
    return shownNodes()
      .filter(named(/^OpeningMainQuestTracker$/))
      .find(isReachable);
  if (/^点击与宗门领地相邻的地块/.test(hint)) return chooseCell(findOpenMap()!);
  return hint.includes('时间') ? find(named(/^TimeSpeedHit_2$/)) : undefined;
}

/** Where to tap next; nowhere while the player can only wait. */
export function chooseNextTap(): Point | undefined {
  const target = chooseTarget();
  return target instanceof GameNode ? centerOf(target) : target;
}
