/*
 * Draws the hall of one peak as a list of sections and keeps the small state that must outlive a
 * redraw. Each build makes a new PeakHall record and hands it to the section builders, which
 * report back through its setChoosing and refresh callbacks; both end in a request for another
 * build. Changes in the watched repositories and the quest service lead to that same request. The
 * main quest's guide asks the view which node to point at.
 */
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { PanelContext } from '../../../hud/panels/PanelContext';
import { MainQuestGuide } from '../../../hud/services/MainQuestGuide';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import { button, type GuideTarget, PanelView, row } from '../../../ui';
import { BuildingRepository } from '../../buildings/BuildingRepository';
import { hallPage, revealSection } from '../offices/hallPage';
import { elderSection } from './elderSection';
import { enlistSection } from './enlistSection';
import { lineageSection } from './lineageSection';
import { masterSection } from './masterSection';
import type { Chooser, PeakHall } from './PeakHall';
import { getPeakHallGuideTarget } from './questGuidance';
import { rankCountSection } from './rankCountSection';

function header(parent: GameNode): void {
  const explain = () => ToastCenter.show('峰主殿等级随宗门等级自动提升');
  row(parent, { justify: 'end' }, [slot => button(slot, '升 级', explain, { kind: 'plaque', width: 170 })]);
}

/** The hall of one professional peak: its master and automation, its elders, its lineage, and enlisting by hand. */
export class PeakMasterHallPanelView extends PanelView<PanelContext> {
  /**
   * Kept on the view because each build makes a new hall record. It is changed in place, so a
   * section holding the record sees the change at once, even within the running build.
   */
  private readonly isChoosing: Record<Chooser, boolean> = { elders: false, enlist: false };
  /** The section that the next build scrolls into view. */
  private focus: Chooser | null = null;
  /**
   * With guide revision 4, the first call finds 4 !== -1 and counts as a new run; the second finds
   * 4 === 4 and does not.
   */
  private mainQuestEnlistRevision = -1;

  protected override subscribe(): void {
    // Handed over without its receiver, so requestRefresh has to work detached from the view.
    const { requestRefresh } = this;
    this.watch(
      DiscipleRepository.onChanged(requestRefresh),
      ScriptureRepository.onChanged(requestRefresh),
      BuildingRepository.onChanged(requestRefresh),
      OpeningMainQuestService.onChanged(requestRefresh),
    );
  }

  /** Realms and technique switches advance while the panel is hidden, and nothing reports that. */
  override onShownAgain(): void {
    this.requestRefresh();
  }

  /** A new run of the guide first rebuilds an open list, which then starts at the quest's member. */
  getMainQuestGuideTarget(): GuideTarget {
    const isNewRun = this.mainQuestEnlistRevision !== MainQuestGuide.revision;
    // Recorded before the checks below, so a run first seen while the list is closed is used up,
    // and opening the list later in that run causes no extra rebuild.
    this.mainQuestEnlistRevision = MainQuestGuide.revision;
    if (
      !isNewRun ||
      !this.isChoosing.enlist ||
      OpeningMainQuestService.getStep() !== 'assign_first_disciple'
    ) {
      return getPeakHallGuideTarget(this.node, this.isChoosing.enlist);
    }
    this.focus = 'enlist';
    this.requestRefresh();
    // The rows on screen are due to be rebuilt, so no node is offered yet; the next call in this
    // run returns the real target.
    return { node: null, hint: '正在定位主线弟子……' };
  }

  protected override build(): void {
    const hall = this.describeHall();
    const level = BuildingRepository.getLevel(this.context.row.id);
    const sections: Partial<Record<Chooser, GameNode>> = {};
    const list = hallPage(this.node, { title: `${hall.peakName} · 峰主殿`, level, header }, [
      slot => masterSection(slot, hall),
      slot => rankCountSection(slot, hall),
      slot => (sections.elders = elderSection(slot, hall)),
      slot => lineageSection(slot, hall),
      slot => (sections.enlist = enlistSection(slot, hall)),
    ]);
    // The lookup holds only because both builders above fill in their section, which hallPage must
    // have let them do before it returns.
    if (this.focus) revealSection(list, sections[this.focus]!);
    this.focus = null;
  }

  private describeHall(): PeakHall {
    const peak = this.context.row.peak!;
    return {
      panel: this.node,
      peak,
      peakName: SECT_PEAK_NAMES[peak],
      members: DiscipleRepository.listLiving().filter(member => member.peak === peak),
      isChoosing: this.isChoosing,
      setChoosing: (chooser, isOpen) => {
        this.isChoosing[chooser] = isOpen;
        // Only opening moves the view; closing a list leaves the focus as it was.
        if (isOpen) this.focus = chooser;
        this.requestRefresh();
      },
      refresh: this.requestRefresh,
    };
  }
}
