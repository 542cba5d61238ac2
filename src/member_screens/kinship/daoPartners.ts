/*
 * Finds the partner to show for a member and runs the two popups that start a promotion by hand: a
 * paged list of candidates, then a confirmation. Control goes from the list to the confirmation
 * and back through cancel, and the old popup is closed before the next step. DaoPartnerService
 * decides who qualifies, and its answer is fetched again on the way into both popups, since the
 * game state can change in between.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import {
  DAO_PARTNER_PROMOTION_DURATION_MONTHS,
  DAO_PARTNER_PROMOTION_SUCCESS_PERCENT,
} from '../../growth/kinship/DaoPartnerMatching';
import { DaoPartnerRepository } from '../../growth/kinship/DaoPartnerRepository';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { formatDiscipleIdentity, getRealmName } from '../../members/DiscipleTypes';
import { getMemberListHeight, memberList } from '../../members/screens/memberList';
import { addPiece, button, column, grow, pager, rebuildChildren, text } from '../../ui';
import { openFactorPopup } from '../breakdowns/factorPopup';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import type { MemberScreen } from '../MemberScreen';

const PAGE_SIZE = 5;
const PAGER_ROOM = 84;

/** The other half of the member's running promotion, or else the member's partner. Null for one who has left. */
export function findDaoPartner(memberId: string): DiscipleRecord | null {
  return (
    DaoPartnerService.getPendingPromotion(memberId)?.partner ??
    DaoPartnerService.getLatestRelationship(memberId)?.partner ??
    null
  );
}

export function openDaoPartnerPromotionCandidates(screen: MemberScreen, memberId: string): void {
  screen.closePopup();
  const reason = DaoPartnerService.getPromotionStartBlockReason(memberId);
  const member = DiscipleRepository.getById(memberId);
  // The fallback text serves when the service gives no reason yet the member has no record.
  if (reason || !member) {
    ToastCenter.show(reason ?? '该成员当前无法促成道侣');
    return;
  }
  const candidates = DaoPartnerService.listPromotionCandidates(memberId);
  // Looks among living members, so once the failed partner has fallen the longer empty text gives
  // way to the plain one.
  const hasFailed = DiscipleRepository.listLiving().some(other =>
    DaoPartnerRepository.hasFailed(member, other),
  );
  const emptyText = hasFailed ? '暂无合适人选；促成失败过的原配对不会再次出现' : '暂无合适人选';
  const choose = (candidate: DiscipleRecord) => openDaoPartnerPromotionConfirm(screen, member, candidate);
  openFittedPopup(screen, 'DaoPartnerPromotionPopup', '促成道侣', [
    slot => text(slot, `${member.name}　·　选择一名合适的异性成员`),
    slot => candidatePages(slot, candidates, emptyText, choose),
    slot => button(slot, '返 回', () => screen.closePopup(), { name: 'Cancel', kind: 'plain', width: 320 }),
  ]);
}

/** As high as a full page, so that the pager stays under the finger on the last one. */
function candidatePages(
  parent: GameNode,
  candidates: readonly DiscipleRecord[],
  emptyText: string,
  choose: (candidate: DiscipleRecord) => void,
): void {
  const pageCount = Math.ceil(candidates.length / PAGE_SIZE);
  // An empty list takes the height of 2 rows for its text, 3 candidates take 3, and 11 take a page
  // of 5. The pager adds its room if there is more than one page.
  const listHeight = getMemberListHeight(Math.min(PAGE_SIZE, candidates.length || 2));
  const node = addPiece(
    parent,
    'Candidates',
    {},
    parent.width,
    listHeight + (pageCount > 1 ? PAGER_ROOM : 0),
  );
  const describe = (candidate: DiscipleRecord) => ({
    tag: null,
    detail: `年 ${candidate.age} · ${formatDiscipleIdentity(candidate)}`,
    columns: [getRealmName(candidate.realm)],
    onTap: () => choose(candidate),
  });
  // Rebuilds the contents of the same node, and passes itself to the pager as the handler for the
  // page chosen.
  const show = (page: number) => {
    // Pages count from 0: with 11 candidates page 2 is slice(10, 15), a single member.
    const members = candidates.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE);
    rebuildChildren(node, () =>
      column(node, { gap: 16 }, [
        grow(slot => memberList(slot, { members, describe, emptyText })),
        pageCount > 1 && (slot => pager(slot, page, pageCount, show)),
      ]),
    );
  };
  show(0);
}

function openDaoPartnerPromotionConfirm(
  screen: MemberScreen,
  member: DiscipleRecord,
  candidate: DiscipleRecord,
): void {
  screen.closePopup();
  // The list may be older than the tap. includes compares record identity, so the service must
  // return the same object as before for a candidate who still qualifies.
  if (!DaoPartnerService.listPromotionCandidates(member.id).includes(candidate)) {
    ToastCenter.show('促成对象的状态已经变化，请重新选择');
    return;
  }
  // The popup closes first, whether or not the service accepts the start.
  const start = () => {
    screen.closePopup();
    succeededOrToast(DaoPartnerService.startManualPromotion(member.id, candidate.id));
  };
  openFactorPopup(screen, {
    title: '确认促成道侣',
    rows: [
      { name: '成员', value: member.name },
      { name: '促成对象', value: candidate.name },
      { name: '等待时间', value: `${DAO_PARTNER_PROMOTION_DURATION_MONTHS}个月` },
      { name: '判定成功率', value: `${DAO_PARTNER_PROMOTION_SUCCESS_PERCENT}%` },
    ],
    total: { name: '结算方式', value: '到期判定一次' },
    note: '促成期间双方不参加系统结缘；若失败，仅这一对不可再次互相促成。',
    action: { label: '开始促成', run: start },
    cancel: { label: '返回选择', run: () => openDaoPartnerPromotionCandidates(screen, member.id) },
  });
}
