import { perSave } from '../save/currentSave';
import { MONTHS_PER_YEAR } from '../time/calendar';
import { GameTimeService } from '../time/GameTimeService';

type Summary = (count: number, names: string, period: string) => string;

const AT_GATE: Summary = (count, names) => `${count}名弟子已至关隘：${names}`;

/** Work that goes on by itself, by the line that sums up a year of it. */
const ONGOING_WORK = {
  advance: (count, names) => `${count}名弟子晋级：${names}`,
  gate: AT_GATE,
  breakthrough: (count, names) => `${count}名弟子突破成功：${names}`,
  failedBreakthrough: (count, names) => `${count}名弟子突破未成：${names}`,
  autoRecruit: (count, names) => `自动收徒成功，收入${count}名弟子：${names}`,
  comprehension: (count, _, period) => `诸峰长老${period}悟得${count}部传承`,
  // Without the batches that the player has started.
  alchemy: (count, _, period) => `炼丹房${period}自行开炉${count}次`,
  refining: (count, _, period) => `炼器室${period}自行开炉${count}次`,
  talisman: (count, _, period) => `制符堂${period}自行制符${count}次`,
  formation: (count, _, period) => `阵堂${period}自行制阵${count}次`,
  gardening: (count, _, period) => `药圃${period}自行收获${count}次`,
  sacrifice: (count, _, period) => `祭符台${period}续祭${count}次`,
  rareMaterial: (count, _, period) => `险地${period}${count}次寻得稀有材料，均已入库`,
  dispatch: (count, _, period) => `任务堂${period}${count}次自动处理委托`,
  victory: (count, _, period) => `各路队伍${period}${count}次战斗告捷`,
  commission: (count, _, period) => `${period}共完成${count}项委托`,
  exploration: (count, _, period) => `${period}共探明${count}处地块`,
  homecoming: (count, _, period) => `${period}共有${count}支队伍返宗`,
  emptyCaravan: (_, names, period) => `采购商队${period}空手而归，未收到${names}`,
} satisfies Record<string, Summary>;

/** What the player waits for or must act on. Each is told as soon as there is no other news, and several in one line. */
const AWAITED_WORK = {
  ownGate: AT_GATE,
  ownCommission: count => `${count}项委托已经完成，报酬均已入账`,
  ownExploration: count => `${count}处地块探索完成，情报均已记录`,
  ownHomecoming: count => `${count}支队伍已经返宗`,
  construction: count => `${count}处工程已经完工`,
} satisfies Record<string, Summary>;

const SUMMARIES = { ...ONGOING_WORK, ...AWAITED_WORK };

export type RoutineKind = keyof typeof SUMMARIES;

interface Told {
  readonly text: string;
  readonly isEmphasised: boolean;
  /** A later message on the same matter replaces the earlier one. A line for several messages has none. */
  readonly topic?: string;
}

interface RoutineMessage extends Told {
  readonly month: number;
  /** The member whom the message is about. */
  readonly name?: string;
}

interface Work {
  /** Those of the last year that no toast has told. */
  untold: RoutineMessage[];
  /** The months of those that were told as news, which still count in the summary. */
  newsMonths: number[];
  /** Null until the first toast since the game was loaded. */
  toldAtMonth: number | null;
  isDue: boolean;
}

const NAMES_SHOWN: Partial<Record<RoutineKind, number>> = { autoRecruit: 3 };
const MOST_NAMES_SHOWN = 5;

const getWork = perSave(() => new Map<RoutineKind, Work>());

const isAwaited = (kind: RoutineKind) => kind in AWAITED_WORK;

const isInLastYear = (month: number) => GameTimeService.totalMonths - month < MONTHS_PER_YEAR;
const isOfLastYear = ({ month }: RoutineMessage) => isInLastYear(month);

function findWork(kind: RoutineKind): Work {
  const work = getWork().get(kind) ?? { untold: [], newsMonths: [], toldAtMonth: null, isDue: false };
  getWork().set(kind, work);
  return work;
}

/** Other news can hold a summary up for years, and by then only the last year of ongoing work is worth telling. */
function listTimely(kind: RoutineKind, { untold }: Work): RoutineMessage[] {
  return isAwaited(kind) ? untold : untold.filter(isOfLastYear);
}

/** A line for several messages never stands out, whatever they are about. */
function sumUp(kind: RoutineKind, work: Work): Told {
  const messages = listTimely(kind, work);
  const names = [...new Set(messages.flatMap(({ name }) => name ?? []))];
  // A single first message is told as it is, whatever was news before it.
  const isFirst = work.toldAtMonth === null && messages.length === 1;
  const newsCount = isFirst ? 0 : work.newsMonths.filter(isInLastYear).length;
  const count = names.length || messages.length + newsCount;
  if (count === 1) return messages.at(-1)!;
  const shown = names.slice(0, NAMES_SHOWN[kind] ?? MOST_NAMES_SHOWN);
  const summary: Summary = SUMMARIES[kind];
  // What happened before the game was loaded isn't counted.
  const period = work.toldAtMonth === null ? '近来' : '近一年';
  return {
    text: summary(count, shown.join('、') + (count > shown.length ? '等' : ''), period),
    isEmphasised: false,
  };
}

/**
 * Messages that let all other news go first. Of work that simply goes on, each kind gets at most one toast a year: the
 * first message as it is, and the next one after a year together with all that came between.
 */
export const RoutineDigest = {
  add(kind: RoutineKind, message: Omit<RoutineMessage, 'month'>): void {
    const month = GameTimeService.totalMonths;
    const work = findWork(kind);
    const isReplaced = ({ topic }: RoutineMessage) => topic !== undefined && topic === message.topic;
    work.untold = work.untold.filter(earlier => isOfLastYear(earlier) && !isReplaced(earlier));
    work.untold.push({ ...message, month });
    // Only a new message makes a summary due, so that none tells what is long over.
    work.isDue ||=
      isAwaited(kind) || work.toldAtMonth === null || month - work.toldAtMonth >= MONTHS_PER_YEAR;
  },

  /** For a matter that is over before any toast has told of it. */
  withdraw(topic: string): void {
    for (const work of getWork().values()) {
      work.untold = work.untold.filter(message => message.topic !== topic);
    }
  },

  /** For work of this kind that is told at once because something came of it. */
  countNews(kind: RoutineKind): void {
    const work = findWork(kind);
    work.newsMonths = [...work.newsMonths.filter(isInLastYear), GameTimeService.totalMonths];
  },

  /** What the player waits for comes first, and then the kind that was told longest ago. Null when nothing is due. */
  takeNext(): Told | null {
    const [next] = [...getWork()]
      .filter(([kind, work]) => work.isDue && listTimely(kind, work).length > 0)
      .sort(
        ([kind, work], [otherKind, otherWork]) =>
          Number(isAwaited(otherKind)) - Number(isAwaited(kind)) ||
          (work.toldAtMonth ?? -1) - (otherWork.toldAtMonth ?? -1),
      );
    if (!next) return null;
    const [kind, work] = next;
    const { text, isEmphasised, topic } = sumUp(kind, work);
    Object.assign(work, {
      untold: [],
      newsMonths: [],
      toldAtMonth: GameTimeService.totalMonths,
      isDue: false,
    });
    return { text, isEmphasised, topic };
  },
};
