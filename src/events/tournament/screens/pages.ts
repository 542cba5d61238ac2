/*
 * Builds the two pages shown before the venue: registration, which also serves a sect that stayed
 * at home, and the journey. The functions hold no state; they get the invitation and a page object
 * with the current choices and callbacks, and a refresh calls them again. Both pages put a summary
 * plate above the seat cards and pass the page object on to those cards as their actions. Dates
 * come from the game calendar, and travel times from the travel rules.
 */
import { getSectName } from '../../../core/save/StartSetupData';
import { formatMonth } from '../../../core/time/calendar';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Color, GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { DISCIPLE_STATUS_NAMES } from '../../../members/DiscipleTypes';
import { isFit } from '../../../members/membership';
import {
  buttonRow,
  column,
  divider,
  grow,
  type Item,
  palette,
  picture,
  row,
  sectionHeading,
  text,
} from '../../../ui';
import { isRegistered, isRegisteredList, type KunlunInvitation } from '../KunlunRules';
import { KUNLUN_INTERVAL_MONTHS, KUNLUN_MAX_REPRESENTATIVES, KUNLUN_MINIMUM_AGE } from '../KunlunTable';
import { KunlunTournamentService } from '../KunlunTournamentService';
import { canRegister } from '../representatives';
import { getTravelPlan } from '../travel';
import { verticalBanner } from './header';
import { KUNLUN_THEME_ART } from './KunlunThemeArt';
import { type SeatActions, seatCards } from './seatCards';

const ICON_SIZE = 150;
const PAGE = { gap: 12, justify: 'between' } as const;
const PLATE = { background: 'card', padding: 26, gap: 24 } as const;

/**
 * `seats` is the list being edited and may differ from `rosterIndices`, which holds the registered
 * one. The page uses the difference to label its submit button.
 */
export interface RegistrationPage extends SeatActions {
  readonly seats: readonly number[];
  readonly busyFavourites: readonly DiscipleRecord[];
  readonly isLoading: boolean;
  /**
   * This and `submit` are handed to the buttons as bare functions, detached from the page object,
   * so they must not rely on `this`.
   */
  recommend(): void;
  submit(): void;
}

/**
 * The panel gives no `choose` here, so the seat cards offer only a look at each member.
 */
export interface JourneyPage extends SeatActions {
  close(): void;
  viewJourney(): void;
}

/**
 * Draws the icon that the panel has loaded before building.
 */
function summaryPlate(parent: GameNode, { kind }: KunlunInvitation, items: readonly Item[]): void {
  row(parent, { name: 'Summary', ...PLATE }, [
    slot => picture(slot, KUNLUN_THEME_ART[kind].icon, { width: ICON_SIZE, height: ICON_SIZE }),
    ...items,
  ]);
}

/**
 * An empty note still adds its caption row, so figures with and without a note have the same three
 * rows.
 */
function figure(label: string, value: number, unit: string, note = ''): Item {
  return grow(slot =>
    column(slot, { gap: 2 }, [
      slot => text(slot, label, { style: 'caption' }),
      slot => text(slot, `${value}${unit}`, { style: 'title', color: palette.jade }),
      slot => text(slot, note, { style: 'caption' }),
    ]),
  );
}

/**
 * Counts to this opening, or once it has opened, to the next one an interval later. With the
 * opening in month 120 and now 117 it shows 3; a target already passed shows 0, never a negative
 * number.
 */
function countdown({ opened, heldAtMonth }: KunlunInvitation): Item {
  const target = opened ? heldAtMonth + KUNLUN_INTERVAL_MONTHS : heldAtMonth;
  const months = Math.max(0, target - GameTimeService.totalMonths);
  return figure(opened ? '距下届开幕' : '距报名截止', months, '个月', formatMonth(target));
}

/**
 * Without a colour the value keeps the default of `text`.
 */
const rule = (name: string, value: string, color?: Color) => (slot: GameNode) =>
  row(slot, { gap: 24 }, [
    slot => text(slot, name, { style: 'label', color: palette.accent }),
    slot => text(slot, value, { color }),
  ]);

/**
 * The way for the chosen members, or for the quickest one while the seats are empty. It can take years, so a sect can
 * register in time and still come too late.
 */
function wayRule(state: KunlunInvitation, seats: readonly number[]): Item {
  // Whoever is at work at home can still be called off it.
  const canGo = (member: DiscipleRecord) =>
    isFit(member) && member.status !== 'out' && !member.currentTask && member.age >= KUNLUN_MINIMUM_AGE;
  // Takes the highest realm as the quickest traveller. If nobody can go, the destructuring gives
  // undefined instead of failing.
  const [quickest] = DiscipleRepository.listLiving()
    .filter(canGo)
    .sort((a, b) => b.realm - a.realm);
  // Plans with a copy of the invitation that carries the edited seats, so the estimate follows
  // each choice while the registered list stays untouched. `quickest && [quickest]` passes
  // undefined, not a list with a hole, when there is no such member.
  const plan = getTravelPlan({ ...state, rosterIndices: [...seats] }, quickest && [quickest]);
  if (!plan.ok) return rule('路程', plan.reason, palette.cinnabar);
  const { months } = plan.value;
  // The trip has to end in the month before the opening: held in month 120 with 5 months of travel
  // gives 120 - 1 - 5 = 114. If now is already 116, the maximum shows 116, so the month named is
  // never in the past.
  const lastMonth = Math.max(GameTimeService.totalMonths, state.heldAtMonth - 1 - months);
  // With empty seats the figure stands for the best traveller at home, hence the wording of a
  // minimum.
  const estimate = seats.length > 0 ? '约' : '最快约';
  return rule('路程', `${estimate}${months}个月 · 最迟${formatMonth(lastMonth)}启程`);
}

function rulesPlate(parent: GameNode, state: KunlunInvitation, seats: readonly number[]): void {
  // After the opening the way there no longer matters; `!opened &&` then yields false, and both
  // the divider and the row drop out.
  const { heldAtMonth, opened } = state;
  row(parent, { name: 'Rules', ...PLATE }, [
    slot => verticalBanner(slot, '大会须知'),
    grow(slot =>
      column(slot, { gap: 20 }, [
        rule('开幕', `${formatMonth(heldAtMonth)} · 每${KUNLUN_INTERVAL_MONTHS / 12}年轮换`),
        divider(),
        rule('名额', '每宗1至3人 · 不足八宗向上补位'),
        !opened && divider(),
        !opened && wayRule(state, seats),
      ]),
    ),
  ]);
}

function describeStatus(state: KunlunInvitation, filled: number): string {
  // The opening is checked first, because from then on the number of chosen seats says nothing
  // more. Before it, `filled` counts the edited list, saved or not.
  if (state.opened) return isRegistered(state) ? '报名已结束，出战名单已锁定' : '本宗未报名本届大会';
  const seats = `已选${filled}/${KUNLUN_MAX_REPRESENTATIVES}席`;
  return isRegistered(state) ? `已报名 · ${seats} · 出发前可调整` : `${seats} · 确认后完成报名`;
}

function describeBusy(members: readonly DiscipleRecord[]): string {
  return `更高者正忙：${members.map(({ name, status }) => `${name}（${DISCIPLE_STATUS_NAMES[status]}）`).join('、')}`;
}

/**
 * With 4,7 registered, editing to 4,5 asks to save, and going back to 4,7 offers the departure. An
 * unregistered sect is asked to confirm, even with no seat filled.
 */
function getSubmitLabel(state: KunlunInvitation, seats: readonly number[]): string {
  if (!isRegistered(state)) return '确认参赛';
  return isRegisteredList(state, seats) ? '前往参赛' : '保存阵容';
}

/** Before the departure, and for a sect that stayed at home. */
export function buildRegistrationPage(
  parent: GameNode,
  state: KunlunInvitation,
  page: RegistrationPage,
): void {
  const { seats, busyFavourites, isLoading } = page;
  // Governs both buttons: neither works while candidates are being ranked or after registration
  // has ended.
  const enabled = canRegister(state) && !isLoading;
  const note =
    state.kind === 'wu' ? '按战力推荐阵容 · 开幕前可调整代表' : '大会统一提供材料 · 不消耗宗门库存';
  // The favourable colour marks a registration that can still lead to a departure; after the
  // opening the status is plain.
  const statusColor = isRegistered(state) && !state.opened ? palette.jade : palette.ink;
  column(parent, PAGE, [
    slot =>
      summaryPlate(slot, state, [
        countdown(state),
        figure('候选参赛宗门', KunlunTournamentService.getEligibleSectCount(state.divisionLevel), '宗'),
        figure('每宗最多', KUNLUN_MAX_REPRESENTATIVES, '人'),
      ]),
    slot => sectionHeading(slot, `${getSectName()} · 出战代表`),
    slot => seatCards(slot, state, seats, page),
    busyFavourites.length > 0 &&
      (slot => text(slot, describeBusy(busyFavourites), { style: 'detail', wrap: true })),
    slot => text(slot, note, { style: 'caption' }),
    slot => rulesPlate(slot, state, seats),
    slot => text(slot, describeStatus(state, seats.length), { color: statusColor }),
    slot =>
      buttonRow(slot, [
        {
          name: 'Recommend',
          label: isLoading ? '正在推荐…' : '推荐阵容',
          kind: 'plain',
          enabled,
          run: page.recommend,
        },
        { name: 'Submit', label: getSubmitLabel(state, seats), enabled, run: page.submit },
      ]),
  ]);
}

/** While the representatives are on their way to the venue. */
export function buildJourneyPage(parent: GameNode, state: KunlunInvitation, page: JourneyPage): void {
  // The list is locked on the way, so the cards below take the registered `rosterIndices` and no
  // edited seats.
  const months = KunlunTournamentService.getRemainingTravelMonths(state);
  column(parent, PAGE, [
    slot =>
      summaryPlate(slot, state, [
        grow(slot =>
          column(slot, { gap: 10 }, [
            slot => text(slot, '本宗代表队 · 赴会途中', { style: 'heading' }),
            slot => text(slot, `预计还有${months}个月抵达`, { style: 'title', color: palette.jade }),
          ]),
        ),
      ]),
    slot => sectionHeading(slot, '宗门驻地 → 昆仑会场'),
    slot => seatCards(slot, state, state.rosterIndices, page),
    slot =>
      column(slot, { ...PLATE, padding: 44 }, [
        slot => text(slot, '代表正在赶路，抵达后通知入场', { style: 'heading' }),
        slot =>
          text(slot, `开幕：${formatMonth(state.heldAtMonth)}`, { style: 'label', color: palette.accent }),
        slot =>
          text(slot, '赴会期间名单锁定，可随时从事务查看行程', { style: 'detail', color: palette.inkSoft }),
      ]),
    slot =>
      buttonRow(slot, [
        { name: 'Back', label: '返回', kind: 'plain', run: page.close },
        { name: 'ViewJourney', label: '查看队伍位置', run: page.viewJourney },
      ]),
  ]);
}
