/*
 * Draws the gate panel from the repository's current state and passes the player's taps back to
 * it. Each build reads candidates, capacity, steward and settings afresh; recruiting or saving
 * settings ends in requestRefresh, which has the page built again. The view itself keeps only the
 * batch refresh, which also holds the ad offer, and a counter of saved settings. The offer is
 * reloaded on load and whenever the panel is shown again.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { rewardedAdProgress } from '../../../shell/ads/rewardedAdPieces';
import {
  button,
  findGuideNode,
  formatNumber,
  type GuideTarget,
  grow,
  PanelView,
  palette,
  row,
  sectionHeading,
  summaryStrip,
  text,
  tip,
  windowedList,
} from '../../../ui';
import { countAutoRecruitFilters } from '../../gate/AutoRecruitRules';
import { ShanmenRepository } from '../../gate/ShanmenRepository';
import { getSectLevelDefinition, MAX_SECT_LEVEL } from '../../SectLevelConfig';
import { SectStewardService } from '../../SectStewardService';
import { buildingPage } from '../buildingPage';
import { stewardCard } from '../stewardCard';
import { AutoRecruitDialog } from './AutoRecruitDialog';
import { BatchRefresh } from './BatchRefresh';
import { CANDIDATE_CARD_HEIGHT, candidateCard } from './candidateCard';

function describeAttraction(): string {
  const { title } = getSectLevelDefinition(ShanmenRepository.getSectLevel());
  const population = ShanmenRepository.getTerritoryPopulation();
  // Only null becomes '--'; a population of 0 is still formatted as a number.
  return `宗门吸引力 · ${title} · 疆域总人口 ${population === null ? '--' : formatNumber(population)}`;
}

function describeResidenceGrowth(): string {
  // At the highest level no further growth can come, so the hint is left out. It starts with its
  // own separator because it is appended to the block reason.
  return ShanmenRepository.getSectLevel() < MAX_SECT_LEVEL ? ' · 宗门升阶后居所随之扩建' : '';
}

function describeAutoRecruit(): string {
  const settings = ShanmenRepository.getAutoRecruitSettings();
  if (!settings.enabled) return '未开启';
  const filterCount = countAutoRecruitFilters(settings);
  return filterCount > 0 ? `已开启 · ${filterCount}项条件` : '已开启 · 招募全部';
}

/** Those who pass the player's filters come first. */
function listCandidates(): DiscipleRecord[] {
  // A Set keeps the first occurrence: candidates A and B with B matching give B, A, B and then B,
  // A. This needs both calls to return the same record objects, since a Set compares objects by
  // identity.
  return [...new Set([...ShanmenRepository.getAutoRecruitMatches(), ...ShanmenRepository.getCandidates()])];
}

/** The sect gate: this year's candidates, and the ways to get more or better ones. */
export class ShanmenPanelView extends PanelView {
  /**
   * The node is passed as a function, so it is looked up when needed and not while this field is
   * set. requestRefresh is handed over bare, here and in subscribe, so it has to stay bound to
   * this view.
   */
  private readonly batchRefresh = new BatchRefresh(() => this.node, this.requestRefresh);
  private saveCount = 0;

  override onShownAgain(): void {
    this.requestRefresh();
    void this.batchRefresh.offer.reload();
  }

  getMainQuestGuideTarget(): GuideTarget {
    // Every card has a RecruitButton, so the search goes through the quest marker to its card
    // first, and only then to the button inside.
    const card = findGuideNode(this.node, 'OpeningMainQuestTarget')?.parent ?? null;
    return {
      node: findGuideNode(card, 'RecruitButton'),
      hint: '点击主线荐举弟子的“收入门下”；居所满员时先扩充居所',
    };
  }

  protected override load(): Promise<void> {
    return this.batchRefresh.offer.reload();
  }

  protected override subscribe(): void {
    this.watch(
      SectStewardService.onChanged(this.requestRefresh),
      OpeningMainQuestService.onChanged(this.requestRefresh),
    );
  }

  protected build(): void {
    const candidates = listCandidates();
    const stewardDetail = SectStewardService.hasActiveSteward('shanmen')
      ? '每年来投人数 +1（生效中）'
      : '任命后每年来投人数 +1';
    // A false entry in the list below drops its part: no heading without candidates, and no reason
    // line while there is room.
    const blockReason = ShanmenRepository.getCapacityBlockReason();
    buildingPage(this.node, 'shanmen', slot => summaryStrip(slot, [describeAttraction()]), [
      candidates.length > 0 && (slot => sectionHeading(slot, `山门 · 今年来投 ${candidates.length} 人`)),
      blockReason !== null &&
        (slot =>
          text(slot, blockReason + describeResidenceGrowth(), { style: 'detail', color: palette.cinnabar })),
      grow(slot => this.candidateList(slot, candidates)),
      rewardedAdProgress(this.batchRefresh.offer.status),
      slot =>
        row(slot, { gap: 32 }, [
          grow(slot => this.batchRefresh.build(slot)),
          grow(slot => this.autoRecruitButton(slot)),
        ]),
      slot => stewardCard(slot, this.node, 'shanmen', stewardDetail),
    ]);
  }

  private candidateList(parent: GameNode, candidates: readonly DiscipleRecord[]): void {
    const canRecruit = ShanmenRepository.getCapacityBlockReason() === null;
    // The values in resetOn change with a new batch or newly saved filters, which bring other
    // people to the top. Recruiting changes neither, so the player keeps their place in the list.
    windowedList(parent, {
      count: candidates.length,
      rowHeight: CANDIDATE_CARD_HEIGHT,
      resetOn: [this.batchRefresh.batchCount, this.saveCount],
      emptyText: '来投者都已收入门下，可换一批，或等明年',
      drawCell: (cell, index) =>
        candidateCard(cell, candidates[index], {
          name: `CandidateCard_${index + 1}`,
          owner: this.node,
          canRecruit,
          recruit: button => this.recruit(candidates[index], button),
        }),
    });
  }

  private recruit(candidate: DiscipleRecord, button: GameNode): void {
    // Capacity is checked again at the tap, because the residence may have filled since the card
    // was drawn.
    const blockReason = ShanmenRepository.getCapacityBlockReason();
    if (blockReason) {
      tip(button, blockReason);
      return;
    }
    const result = ShanmenRepository.recruit(candidate.id);
    // The member's name differs from the candidate's when that is already in use.
    if (succeededOrToast(result)) ToastCenter.show(`已将 ${result.value.name} 收入门下`);
    // Runs after a failure too, so that the card of a candidate who has already left disappears.
    this.requestRefresh();
  }

  private autoRecruitButton(parent: GameNode): void {
    const onSaved = () => {
      // Raised before the refresh, so that the build it causes sees a new value in resetOn.
      this.saveCount++;
      this.requestRefresh();
    };
    button(parent, '自动收徒', () => new AutoRecruitDialog(this.node, onSaved).open(), {
      name: 'AutoRecruitButton',
      height: 104,
      note: describeAutoRecruit(),
    });
  }
}
