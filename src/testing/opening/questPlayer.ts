// A new player who knows only what the screen says. Browser tests run this too, so it must not import vitest.
import { type GameNode, Label } from '../../engine';
import { firstReachable, isReachable, shownNodes, texts } from '../../shell/debug/screenReader';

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
const CHOICES: readonly [hint: RegExp, choose: (window: GameNode, hint: string) => GameNode | undefined][] = [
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
  [/选择一名使者/, (window, hint) => reach(chooseEnvoyStep(window, hint), window)],
  [/关闭此窗/, window => dismiss(window)],
  [/确认服用/, window => reach(saying(/^确认服用$/), window)],
  [
    /选择需要的丹药/,
    window =>
      (find(saying(/本次不消耗丹药/), window) && reach(saying(/^库存：[1-9]/), window)) ||
      reach(saying(/^确认(突破|渡劫)$/), window),
  ],
];

/** What the window says of an approach while it is chosen, by the first character of its name. */
const APPROACH_SUMMARIES: Readonly<Record<string, RegExp>> = {
  招: /劝其归附/,
  赎: /补偿对方/,
  威: /迫其退让/,
};

/** Adds one member after the other to a team, and sends it when all are in. */
function pickNextMember(window: GameNode): GameNode | undefined {
  const count = Number(/^已选 (\d+)/.exec(texts(window).find(text => text.startsWith('已选')) ?? '')?.[1]);
  const rows = shownNodes(window).filter(named(/^Member_/));
  return rows[count] ? firstReachable([rows[count]]) : reach(named(/^Dispatch$/), window);
}

function chooseEnvoyStep(window: GameNode, hint: string): Test {
  if (find(saying(/^请选择一名使者/), window)) return named(/^Member_/);
  const [, first, second] = /以“(.)(.)”/.exec(hint) ?? [];
  const isChosen = find(saying(APPROACH_SUMMARIES[first] ?? /./), window);
  return isChosen ? named(/^Confirm$/) : saying(new RegExp(`^${first} ${second}$`));
}

/** Gets rid of a notice or a result. One that can't be put off gets its first answer. */
function dismiss(window: GameNode): GameNode | undefined {
  return (
    reach(saying(/^(知\s?晓|确\s?定|关\s?闭|取\s?消)$/), window) ??
    reach(named(/^(AcknowledgeButton|LaterButton|CloseButton|Cancel)$/), window) ??
    reach(node => node.minTapHeight > 0, window)
  );
}

/** The next thing to tap; nothing while the player can only wait. */
export function chooseNextTap(): GameNode | undefined {
  const dialogue = find(named(/^DialogueBlocker$/));
  if (dialogue) return dialogue;
  const hint = texts(find(named(/^(GuideActionHint|MainQuestHint)$/)) ?? find(named(/^BottomNav$/)))
    .join()
    .replaceAll('\n', '');
  const highlight = find(named(/^GuideHighlight$/));
  const window = shownNodes().findLast(named(/^Popup$/));
  if (highlight) {
    const isWholeWindow = window && highlight.height > 400;
    return isWholeWindow ? CHOICES.find(([words]) => words.test(hint))?.[1](window, hint) : highlight;
  }
  if (window) return dismiss(window);
  if (/关闭(成员)?面板/.test(hint)) return reach(named(/^CloseButton$/));
  const isGuided = find(named(/^SkipMainQuestGuide$/)) && !/再次点击主线任务继续|点击别处/.test(hint);
  if (!isGuided)
    return shownNodes()
      .filter(named(/^OpeningMainQuestTracker$/))
      .find(isReachable);
  return hint.includes('时间') ? find(named(/^TimeSpeedHit_2$/)) : undefined;
}
