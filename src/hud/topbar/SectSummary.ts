import { GameTimeService } from '../../core/time/GameTimeService';
import { type Label, Time } from '../../engine';
import { BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { formatQuantity, picture } from '../../ui';
import { HudPart } from '../HudPart';
import { getColumnX, type TopBarColumn, topBarText } from './topBarText';

const ICON_SIZE = 44;
const LINE_Y = -32;

/** In the order of the columns. */
const ENTRIES = [
  {
    node: 'TopLingShi',
    title: '灵石',
    icon: 'textures/common/icons/lingshi',
    read: () => EconomyRepository.getLingShi(),
  },
  {
    node: 'TopCombatPower',
    title: '战力',
    icon: 'textures/common/kunlun_theme_wu_v1',
    read: () => SectAdvancementService.getTotalCombatPower(),
    /** A sum over all members, so it is recomputed only when a member may have changed. */
    isOfMembers: true,
  },
  {
    node: 'TopPrestige',
    title: '声望',
    icon: 'textures/common/icons/shengwang',
    read: () => EconomyRepository.getShengWang(),
  },
] as const;

/** Spirit stones, strength and prestige. Any number of changes cause one refresh: in the next frame, or when the month is done. */
export class SectSummary extends HudPart {
  private labels: Label[] = [];
  private isQueued = false;
  private haveMembersChanged = false;

  override create(): void {
    const bar = this.hub.topBar.node;
    this.labels = ENTRIES.map(({ node, icon }, index) => {
      const column = index as TopBarColumn;
      const x = getColumnX(column) + ICON_SIZE / 2;
      picture(bar, icon, { name: `${node}Icon`, x, y: LINE_Y, width: ICON_SIZE, height: ICON_SIZE });
      return topBarText(bar, { name: node, column, indent: ICON_SIZE + 8, y: LINE_Y, size: 34 });
    });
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
    // Not queued: a scene may open while a save holds the month, and the bar would stand empty until it ends.
    this.haveMembersChanged = true;
    this.render();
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
      this.labels[index]!.text = `${entry.title} ${formatQuantity(entry.read())}`;
    });
  };
}
