/*
 * Presents the peak's master, or the empty seat, above the row of automation switches. The master
 * is looked up once per build and decides between two blocks, facts or vacancy. The switches are
 * drawn in both cases, so the steward can be turned on before a master is in office.
 */
import { getGongfaDefinition } from '../../../catalogs/gongfa/GongfaCatalog';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { DISCIPLE_STATUS_NAMES, formatDiscipleIdentity, getRealmName } from '../../../members/DiscipleTypes';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { column, divider, grow, type Item, palette, row, section, tag, text, wash } from '../../../ui';
import { automationSwitches } from './automationSwitches';
import type { PeakHall } from './PeakHall';

const PORTRAIT_SIZE = 172;

/**
 * Returns a caption and a value. A technique being switched to wins while months remain and its
 * definition is known: with 3 months left the caption reads '转 修 中 · 余3月'. With 0 months, no
 * pending id or an unknown one, the current technique is shown instead.
 */
function describeTechnique(master: DiscipleRecord): [title: string, value: string] {
  const { currentGongfaId, pendingGongfaId, gongfaSwitchMonthsLeft: monthsLeft } = master;
  const pending = pendingGongfaId && monthsLeft > 0 && getGongfaDefinition(pendingGongfaId);
  if (pending) return [`转 修 中 · 余${monthsLeft}月`, pending.name];
  if (!currentGongfaId) return ['主 修 功 法', '尚未主修'];
  // An id that the catalog no longer knows gets a text of its own, distinct from having no
  // technique at all.
  return ['主 修 功 法', getGongfaDefinition(currentGongfaId)?.name ?? '功法已失传'];
}

/**
 * The weight goes to grow and sets the block's share of the row; the technique gets the largest.
 */
function block(weight: number, title: string, value: string): Item {
  return grow(
    slot =>
      column(slot, { padding: { x: 6, y: 10 }, background: wash(palette.gold) }, [
        slot => text(slot, title, { style: 'caption' }),
        slot => text(slot, value, { style: 'detail', bold: true }),
      ]),
    weight,
  );
}

function masterFacts(parent: GameNode, master: DiscipleRecord): void {
  column(parent, { gap: 14 }, [
    slot =>
      row(slot, { gap: 18 }, [
        slot => text(slot, master.name, { style: 'title' }),
        slot => tag(slot, formatDiscipleIdentity(master)),
      ]),
    slot =>
      row(slot, { gap: 8 }, [
        block(3, '境 界', getRealmName(master.realm)),
        block(2.2, '状 态', DISCIPLE_STATUS_NAMES[master.status]),
        block(5, ...describeTechnique(master)),
      ]),
  ]);
}

/**
 * Names the place where a master is appointed, as this hall offers no button for it.
 */
function vacancy(parent: GameNode, peakName: string): void {
  column(parent, { gap: 8, align: 'start' }, [
    slot => text(slot, `${peakName}峰主虚位待封`, { style: 'heading' }),
    slot => text(slot, '前往主峰主殿 · 宗门职司区册封', { style: 'detail', color: palette.inkSoft }),
  ]);
}

export function masterSection(parent: GameNode, hall: PeakHall): void {
  // May find nobody; the portrait is then still drawn, from the empty result.
  const master = DiscipleRepository.getPeakMaster(hall.peak);
  section(parent, '一峰之主', { name: 'PeakMaster', gap: 16 }, [
    slot => text(slot, `${hall.peakName}执掌`, { style: 'label', color: palette.accent }),
    slot =>
      row(slot, { gap: 20 }, [
        slot => memberPortrait(slot, master, PORTRAIT_SIZE),
        grow(slot => (master ? masterFacts(slot, master) : vacancy(slot, hall.peakName))),
      ]),
    divider(),
    slot => automationSwitches(slot, hall),
  ]);
}
