import { GameTimeService } from '../../core/GameTimeService';
import { type Label, Time } from '../../engine';
import { BreakthroughService } from '../../growth/BreakthroughService';
import { CultivationService } from '../../growth/CultivationService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/EconomyRepository';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { ShanmenRepository } from '../../sect/ShanmenRepository';
import { HudPart } from '../HudPart';
import { formatHudQuantity } from './formatHudQuantity';
import { topBarText } from './topBarText';

const ENTRIES = [
  { node: 'TopLingShi', title: '灵石', x: -160, width: 205, read: () => EconomyRepository.getLingShi() },
  {
    node: 'TopCombatPower',
    title: '战力',
    x: 100,
    width: 200,
    read: () => SectAdvancementService.getTotalCombatPower(),
    /** A sum over all members: read only when one of them may have changed. */
    isOfMembers: true,
  },
  { node: 'TopPrestige', title: '声望', x: 386, width: 220, read: () => EconomyRepository.getShengWang() },
] as const;

/** Spirit stones, strength and prestige. Any number of changes cause one refresh: in the next frame, or when the month is done. */
export class SectSummary extends HudPart {
  private labels: Label[] = [];
  private isQueued = false;
  private haveMembersChanged = false;

  override create(): void {
    this.labels = ENTRIES.map(({ node, x, width }) =>
      topBarText(this.hub.topBar.node, {
        name: node,
        x,
        y: -25,
        width,
        height: 52,
        size: 27,
        lineHeight: 32,
        edge: 1,
      }),
    );
  }

  override bind(): void {
    const refresh = () => this.refresh();
    this.watch(
      EconomyRepository.onChanged(() => this.refresh(false)),
      ShanmenRepository.onRecruited(refresh),
      DiscipleRepository.onChanged(refresh),
      CultivationService.onAdvance(refresh),
      BreakthroughService.onResult(refresh),
      GameTimeService.onMonthPassed(refresh, { label: 'HUDRootBottomNav.summary', phase: 'ui' }),
    );
  }

  override refresh(withMembers = true): void {
    this.haveMembersChanged ||= withMembers;
    if (this.isQueued) return;
    this.isQueued = true;
    const render = () => GameTimeService.deferMonthUiTask(this.render, 'HUDRootBottomNav.summary');
    if (GameTimeService.isMonthSettlementInProgress()) render();
    else Time.nextFrame(render);
  }

  private readonly render = (): void => {
    const withMembers = this.haveMembersChanged;
    this.isQueued = false;
    this.haveMembersChanged = false;
    if (!this.hub.isValid) return;
    ENTRIES.forEach((entry, index) => {
      if ('isOfMembers' in entry && !withMembers) return;
      this.labels[index]!.text = `${entry.title} ${formatHudQuantity(entry.read())}`;
    });
  };
}
