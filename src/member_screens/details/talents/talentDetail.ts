/*
 * Picks the popup that a tapped talent slot needs and fills it in. A reroll result that awaits a
 * choice comes first, then the awakening offer for a slot whose entry has no talent to describe,
 * and otherwise the talent with its rerolls left today. The buttons of that last popup lead on to
 * a reroll or a promotion, and those flows return here to show the outcome.
 */
import { SectOffspringService } from '../../../growth/kinship/SectOffspringService';
import { findPerson } from '../../../members/findPerson';
import { describeTalent } from '../../../members/screens/talentTexts';
import { TalentReshapeService } from '../../../members/talents/TalentReshapeService';
import { getRewardIcon } from '../../../shell/ads/rewardedAdPieces';
import { gradeColor } from '../../../ui';
import { openFactorPopup } from '../../breakdowns/factorPopup';
import type { MemberScreen } from '../../MemberScreen';
import { openTalentAwakening, openTalentPromotion } from './talentPillOffers';
import { formatRerollsLeft, openTalentReshapeResult, requestTalentReshape } from './talentReshaping';

/** Opens what a talent slot calls for: a reroll that awaits the player's choice, the awakening offer, or the talent. */
export function openTalentDetail(screen: MemberScreen, memberId: string, slot: number): void {
  const member = findPerson(memberId);
  const entry = member?.talents.find(talent => talent.slot === slot);
  // The order matters: openTalentReshapeResult opens its popup as a side effect, so it is called
  // last, once the member and the slot are known. Its true means that a popup is already up.
  if (!member || !entry || openTalentReshapeResult(screen, memberId, slot)) return;
  const talent = describeTalent(entry);
  if (!talent) {
    openTalentAwakening(screen, member, slot);
    return;
  }
  const detail = SectOffspringService.isChild(memberId)
    ? `${talent.effect}\n幼年期仅展示继承结果，年满八岁启蒙后生效。`
    : talent.body;
  openFactorPopup(screen, {
    title: talent.title,
    rows: [
      { name: '效果', value: '', detail },
      {
        name: '今日洗练',
        value: `剩余 ${formatRerollsLeft(memberId, slot)}`,
        detail: TalentReshapeService.getBlockReason(memberId, slot) ?? undefined,
      },
    ],
    total: { name: '天赋', value: talent.title, color: gradeColor(talent.grade) },
    note: '可洗练10次',
    cancel: {
      label: '天赋洗练',
      icon: getRewardIcon(),
      run: () => void requestTalentReshape(screen, memberId, slot),
    },
    action: { label: '天赋升品', run: () => openTalentPromotion(screen, memberId, slot) },
  });
}
