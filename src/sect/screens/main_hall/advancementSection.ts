/*
 * Builds the sect upgrade part of a screen from one snapshot: a card with the next level's
 * requirements and an upgrade button, and below it a card that previews the gains. The snapshot
 * decides every wording; without a target level the texts switch to those of a finished sect.
 * Pressing the button asks the advancement service to advance. On success a popup lists the same
 * benefits again in their past wording, computed from the two levels in the service's result
 * rather than from the snapshot.
 */
import type { GameNode } from '../../../engine';
import {
  type Build,
  button,
  card,
  column,
  grow,
  type Item,
  Popup,
  palette,
  picture,
  requirementRow,
  row,
  section,
  text,
} from '../../../ui';
import { SectAdvancementService, type SectAdvancementSnapshot } from '../../SectAdvancementService';
import { formatSectLevel, getSectLevelDefinition } from '../../SectLevelConfig';
import { succeededOrTip } from '../offices/succeededOrTip';
import { formatProgress, getSectAdvancementBenefits } from './advancementTexts';

const ART = 'textures/common/sect_upgrade/sect_upgrade_3';
const RESULT = { width: 860, baseHeight: 670, heightPerBenefit: 58 };

function bullet(line: string): Build {
  return slot => text(slot, `· ${line}`);
}

/**
 * `from` and `to` must be the levels before and after the advance, because the benefits are worked
 * out as the difference between them.
 */
function openAdvancementResult(owner: GameNode, from: number, to: number): void {
  const benefits = getSectAdvancementBenefits(from, to);
  // The popup grows with the list: three benefits give 670 + 3 × 58 = 844.
  const height = RESULT.baseHeight + benefits.length * RESULT.heightPerBenefit;
  const popup = new Popup({
    owner,
    title: '宗 门 晋 升',
    width: RESULT.width,
    height,
    closesOutside: false,
    // `popup` is read when the key is pressed, by which time the constant has been assigned.
    escape: () => popup.close(),
  });
  const levels = `${formatSectLevel(from)}  →  ${formatSectLevel(to)}`;
  const lines = benefits.map(({ result }) => bullet(result));
  column(popup.content, { gap: 12 }, [
    slot => picture(slot, ART, { width: 220, height: 220 }),
    slot => text(slot, levels, { style: 'title', color: palette.cinnabar }),
    grow(slot => column(slot, { gap: 8, padding: { x: 60 }, align: 'start', justify: 'center' }, lines)),
    slot => button(slot, '知 晓', () => popup.close(), { name: 'Confirm', width: 280 }),
  ]);
  popup.open();
}

function advanceButton(parent: GameNode, panel: GameNode, snapshot: SectAdvancementSnapshot): void {
  // `node` is declared below, by the call that receives this handler. That works because the
  // handler runs on a press, after `button` has returned; calling it earlier would throw.
  const advance = () => {
    const result = SectAdvancementService.tryAdvance();
    if (succeededOrTip(result, node))
      openAdvancementResult(panel, result.value.previousLevel, result.value.level);
  };
  const { node } = button(parent, snapshot.targetLevel ? '升级' : '已圆满', advance, {
    name: 'Advance',
    width: 160,
    enabled: snapshot.canAdvance,
  });
}

/**
 * Without a requirement there is nothing to compare, so a single closing line replaces the two
 * progress rows and their caption.
 */
function listRequirements({ requirement, prestige, combatPower }: SectAdvancementSnapshot): Item[] {
  if (!requirement) return [slot => text(slot, '声望与宗门总战力皆已登峰', { color: palette.jade })];
  const line =
    (name: string, current: number, required: number): Item =>
    slot =>
      requirementRow(slot, { name, current, required, format: formatProgress });
  return [
    line('声望', prestige, requirement.requiredPrestige),
    line('总战力', combatPower, requirement.requiredCombatPower),
    slot => text(slot, '全宗在世成员的战力之和', { style: 'caption' }),
  ];
}

function benefitCard(parent: GameNode, { currentLevel, targetLevel }: SectAdvancementSnapshot): void {
  const title = targetLevel ? `${formatSectLevel(targetLevel)}收益预览` : '升阶收益';
  // The preview wording is used here and the result wording in the popup, both from the same
  // function, so the two lists can't drift apart.
  const lines: Build[] = targetLevel
    ? getSectAdvancementBenefits(currentLevel, targetLevel).map(({ preview }) => bullet(preview))
    : [slot => text(slot, '所有宗门成长收益均已解锁')];
  card(parent, { title, padding: { x: 40, y: 30 }, gap: 8 }, lines);
}

/** What the next sect level needs and brings. The result popup opens over `panel`. */
export function advancementSection(
  parent: GameNode,
  panel: GameNode,
  snapshot: SectAdvancementSnapshot,
): void {
  // At the top there is no target level, so the headline names the current one.
  const { numeral, title } = getSectLevelDefinition(snapshot.targetLevel ?? snapshot.currentLevel);
  const headline = `${snapshot.targetLevel ? '晋升' : '已臻'}${numeral}阶 · ${title}`;
  column(parent, { gap: 12 }, [
    slot =>
      section(slot, '宗门升级', { padding: { left: 20, right: 30, y: 30 } }, [
        slot =>
          row(slot, { gap: 18 }, [
            slot => picture(slot, ART, { width: 170, height: 170 }),
            grow(slot =>
              column(slot, { gap: 12, align: 'start' }, [
                slot => text(slot, headline, { style: 'heading' }),
                ...listRequirements(snapshot),
              ]),
            ),
            slot => advanceButton(slot, panel, snapshot),
          ]),
      ]),
    slot => benefitCard(slot, snapshot),
  ]);
}
