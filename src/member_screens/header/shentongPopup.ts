/*
 * Shows a paged list of arts from which a member's active one is equipped or taken off. The
 * equipped art and the candidates are first turned into one kind of entry, so the cards needn't
 * know where an entry came from. The entries are gathered once on opening, and turning a page
 * merely redraws another slice of them. A successful change closes the popup, so the list doesn't
 * have to be brought up to date.
 */
import { GRADE_NAMES } from '../../base/Grade';
import { COMBAT_ATTRIBUTE_NAMES } from '../../catalogs/CombatAttribute';
import {
  formatActiveShentongEffect,
  SHENTONG_WEAPON_STYLE_NAMES,
  type ShentongDefinition,
} from '../../catalogs/shentong/ShentongCatalog';
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import { isFallen } from '../../members/membership';
import {
  button,
  card,
  column,
  divider,
  drawChosenFrame,
  emptyNote,
  gradeColor,
  grow,
  pager,
  palette,
  rebuildChildren,
  row,
  scrollColumn,
  text,
} from '../../ui';
import { describeShentongManager } from '../details/loadout/slotManager';
import { ACTION_WIDTH } from '../frame/choices';
import type { MemberScreen } from '../MemberScreen';

const ARTS_PER_PAGE = 5;

/**
 * What a card needs to draw itself, with the texts ready made. The flag decides the frame, the
 * button and whether a tap equips or removes.
 */
interface Entry {
  readonly art: ShentongDefinition;
  readonly isEquipped: boolean;
  readonly meta: string;
  readonly detail: string;
}

function describeKind({ grade, weaponType }: ShentongDefinition): string {
  return `${GRADE_NAMES[grade]} · ${SHENTONG_WEAPON_STYLE_NAMES[weaponType]}`;
}

/**
 * An equipped art can be unusable at present, so its card states the reason below the effect
 * instead of leaving the art out.
 */
function describeEquipped(art: ShentongDefinition, member: DiscipleRecord): Entry {
  const reason = MemberLoadoutService.getShentongUnavailableReason(member);
  const state = reason ? `当前不可用：${reason}` : '当前可以正常施展';
  const detail = `${formatActiveShentongEffect(art)}\n\n${state}`;
  return { art, isEquipped: true, meta: `当前装备 · ${describeKind(art)}`, detail };
}

function describeCandidate(art: ShentongDefinition, detail: string): Entry {
  const affinity = art.rootAttribute ? `${COMBAT_ATTRIBUTE_NAMES[art.rootAttribute]}属性专属` : '通用';
  // An art without a requirement is shown as needing 0.
  const meta = `${describeKind(art)}\n${affinity} · 武道≥${art.wudaoRequirement ?? 0}`;
  return { art, isEquipped: false, meta, detail };
}

/**
 * Puts the equipped art first, which places it on the first page.
 */
function listEntries(member: DiscipleRecord): Entry[] {
  const equipped = MemberLoadoutService.getEquippedActiveShentong(member);
  // The equipped art is filtered out here because it gets its own entry, and would otherwise
  // appear twice. With nothing equipped the comparison is with undefined, and the candidates all
  // stay.
  const candidates = MemberLoadoutService.listAvailableShentongChoices(member)
    .filter(({ definition }) => definition.id !== equipped?.id)
    .map(({ definition, effect }) => describeCandidate(definition, effect));
  return equipped ? [describeEquipped(equipped, member), ...candidates] : candidates;
}

/**
 * The heading takes the width that the fixed button of 220 leaves, and its second line wraps
 * within that.
 */
function artCard(parent: GameNode, { art, isEquipped, meta, detail }: Entry, choose: () => void): void {
  const heading = (slot: GameNode) =>
    column(slot, { align: 'start', gap: 4 }, [
      slot => text(slot, art.name, { style: 'heading', color: gradeColor(art.grade) }),
      slot => text(slot, meta, { style: 'detail', color: palette.inkSoft, wrap: true }),
    ]);
  const action = (slot: GameNode) =>
    button(slot, isEquipped ? '卸下神通' : '装备神通', choose, {
      kind: isEquipped ? 'plain' : 'primary',
      width: 220,
    });
  card(parent, { name: `Shentong_${art.id}`, background: isEquipped ? drawChosenFrame : 'card' }, [
    slot => row(slot, { gap: 16 }, [grow(heading), action]),
    divider(),
    slot => text(slot, detail.replaceAll('；', '；\n'), { style: 'detail', wrap: true }),
  ]);
}

/**
 * A null art id means taking the current one off. On failure the popup stays open, so another art
 * can be tried.
 */
function applyShentongSelection(screen: MemberScreen, memberId: string, shentongId: string | null): void {
  if (!succeededOrToast(MemberLoadoutService.changeActiveShentong(memberId, shentongId))) return;
  screen.closePopup();
  ToastCenter.show(shentongId ? '主动神通已配置' : '主动神通已卸下');
}

/** Lets the player equip one of the library's arts that suit the member's weapon, or take the equipped one off. */
export function openShentongSelectionPopup(screen: MemberScreen, memberId: string): void {
  const member = DiscipleRepository.getById(memberId);
  if (!member) return;
  // Checked before the popup opens, so a fallen member or one who is away gets a message and no
  // list.
  if (isFallen(member) || member.status === 'out') {
    ToastCenter.show(isFallen(member) ? '陨落成员无法配置神通' : '成员正在执行任务，返宗后方可调整神通');
    return;
  }
  const entries = listEntries(member);
  // Eleven entries give 3 pages; none give 0, which also hides the pager.
  const pages = Math.ceil(entries.length / ARTS_PER_PAGE);
  // An empty list needs room for just a note, so the popup is much lower then.
  const size = entries.length > 0 ? ({ ground: 'page', height: 1500 } as const) : { height: 560 };
  const { content } = screen.openPopup('ShentongSelectionPopup', {
    ...size,
    title: '选择主动神通',
  });
  const list = (slot: GameNode, page: number) => {
    // Pages count from 0: page 1 shows the entries at indexes 5 to 9, and slice simply returns
    // fewer on a short last page.
    const cards = entries.slice(page * ARTS_PER_PAGE, (page + 1) * ARTS_PER_PAGE).map(entry => {
      // The equipped card passes null, so the same function serves both buttons.
      const choose = () => applyShentongSelection(screen, memberId, entry.isEquipped ? null : entry.art.id);
      return (cell: GameNode) => artCard(cell, entry, choose);
    });
    // The page is given as the reset key, so that a new page doesn't start at the scroll position
    // of the one before.
    if (cards.length > 0) scrollColumn(slot, { gap: 16, padding: { y: 4 }, resetOn: [page] }, cards);
    else {
      const reason = MemberLoadoutService.getNoShentongReason(member);
      emptyNote(slot, `没有满足当前武器类型与武道要求的已收录神通\n${reason}`);
    }
  };
  // Null if there is nothing to tell about a manager, in which case the line is left out below.
  const manager = describeShentongManager(member);
  const subtitle = [member.name, getRealmName(member.realm), '上下滑动查看介绍'].join('　·　');
  // The pager gets this function as its callback, so choosing a page rebuilds the whole content
  // with the new number.
  const show = (page: number) =>
    rebuildChildren(content, () =>
      column(content, { gap: 18, padding: { y: 10 } }, [
        slot => text(slot, subtitle, { style: 'detail', color: palette.inkSoft }),
        manager !== null && (slot => text(slot, manager, { style: 'caption', color: palette.cinnabar })),
        grow(slot => list(slot, page)),
        pages > 1 && (slot => pager(slot, page, pages, show)),
        slot => button(slot, '返 回', () => screen.closePopup(), { kind: 'plain', width: ACTION_WIDTH }),
      ]),
    );
  show(0);
}
