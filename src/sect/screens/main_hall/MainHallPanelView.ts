/*
 * Puts the main hall together from its sections and remembers which view the two switchable ones
 * show. A change in any watched source asks for a rebuild, and build reads the state again. When a
 * section calls show, the new mode and the focus are stored before the refresh, so the next build
 * draws that view and scrolls to it once.
 */
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import type { GameNode } from '../../../engine';
import { territoryChanged } from '../../../expansion/territory/transferCells';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { levelNumeral, PanelView } from '../../../ui';
import { EconomyRepository } from '../../economy/EconomyRepository';
import { SectAdvancementService } from '../../SectAdvancementService';
import { SectPolicyRepository } from '../../SectPolicyRepository';
import { hallPage, revealSection } from '../offices/hallPage';
import { advancementSection } from './advancementSection';
import type { HallSection, OfficeMode } from './HallSection';
import { officeSection } from './officeSection';
import { mottoSection, overviewSection } from './overviewSection';
import { type PersonnelMode, personnelSection } from './personnelSection';
import { policySection } from './policySection';

interface Modes {
  office: OfficeMode;
  personnel: PersonnelMode;
}

/** The main hall: the sect's figures, its advancement and policy, its high offices, and recalls to the main peak. */
export class MainHallPanelView extends PanelView {
  /**
   * Kept on the view and not in the sections, so a rebuild caused by other data leaves the open
   * view as it is.
   */
  private readonly modes: Modes = { office: { view: 'seats' }, personnel: null };
  /** The section that the next build scrolls into view. */
  private focus: keyof Modes | null = null;

  protected override subscribe(): void {
    // Taken off the instance and passed on bare, so requestRefresh has to stay bound to it.
    const { requestRefresh } = this;
    this.watch(
      EconomyRepository.onChanged(requestRefresh),
      DiscipleRepository.onChanged(requestRefresh),
      ScriptureRepository.onChanged(requestRefresh),
      SectPolicyRepository.onChanged(requestRefresh),
      territoryChanged.add(requestRefresh),
      SectAdvancementService.onAdvanced(requestRefresh),
    );
  }

  /** Cooldowns run on while the panel is hidden, and nothing reports that. */
  override onShownAgain(): void {
    this.requestRefresh();
  }

  protected override build(): void {
    const snapshot = SectAdvancementService.getSnapshot();
    const level = snapshot.currentLevel;
    // Filled by the slot callbacks while hallPage runs, so it can be read only afterwards.
    const sections: Partial<Record<keyof Modes, GameNode>> = {};
    const list = hallPage(this.node, { title: '主 殿', level, levelCaption: `${levelNumeral(level)}阶` }, [
      slot => overviewSection(slot, level),
      slot => advancementSection(slot, this.node, snapshot),
      mottoSection,
      policySection,
      slot => (sections.office = officeSection(slot, this.forSection('office'))),
      slot => (sections.personnel = personnelSection(slot, this.forSection('personnel'))),
    ]);
    if (this.focus) revealSection(list, sections[this.focus]!);
    // Cleared after one use, or every later refresh would pull the list back to this section.
    this.focus = null;
  }

  /**
   * Key ties each section to its own mode type, so the office section cannot be given a personnel
   * view.
   */
  private forSection<Key extends keyof Modes>(key: Key): HallSection<Modes[Key]> {
    const show = (mode: Modes[Key]) => {
      this.modes[key] = mode;
      this.focus = key;
      this.requestRefresh();
    };
    return { panel: this.node, mode: this.modes[key], show };
  }
}
