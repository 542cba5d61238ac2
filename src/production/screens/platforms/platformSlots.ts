/*
 * Draws the slot cards of a platform and the large card of the selected slot. The callers pass
 * plain descriptions and callbacks, and the code here keeps no state: a tap only reports the
 * index, and the new selection shows once the caller draws again. The unlocked count decides
 * whether a card is open or locked, and the pager decides which cards are on the page.
 */
import type { Color, GameNode } from '../../../engine';
import {
  BUTTON_HEIGHT,
  type Build,
  card,
  column,
  divider,
  grow,
  type Item,
  onTap,
  palette,
  picture,
  row,
  spacer,
  text,
} from '../../../ui';
import { getSlotUnlockLevel, PLATFORM_SLOT_COUNT, type SlotPlatformId } from '../../PlatformRules';
import { slotPager } from '../facility/slotPager';
import { workshopCard } from '../facility/workshopPieces';
import { showcase } from './platformPieces';

const CARD_LINE = { style: 'caption', wrap: true, lineHeight: 27 } as const;
const CARD_ART_SIZE = 158;
const SIGN_SIZE = 48;
/**
 * The frame around this picture is 16 larger, 212 in all.
 */
const DETAIL_ART_SIZE = 196;

export interface PlatformCard {
  readonly title: string;
  /** The path of its picture; an empty slot shows a plus over `vacantArt`. */
  readonly art: string | null;
  readonly effect: string;
  readonly footer: string;
  /** Set while the slot is working. */
  readonly activeTag?: string;
}

export interface PlatformSlots {
  readonly panel: GameNode;
  readonly buildingId: SlotPlatformId;
  /** The short names of the building and of one slot. */
  readonly buildingName: string;
  readonly slotName: string;
  /** The bare stand of an empty slot; a locked one shows it faintly. */
  readonly vacantArt: string;
  /**
   * Slots open in order: the indexes below this count are usable and the rest are locked.
   */
  readonly unlockedCount: number;
  readonly selectedIndex: number;
  /**
   * Called only for unlocked slots, so it needs no answer for a locked one.
   */
  describeCard(index: number): PlatformCard;
  select(index: number): void;
}

function listFooter(effect: string, footer: string, color: Color): Item[] {
  return [
    slot => text(slot, effect, { ...CARD_LINE, bold: true, color }),
    slot => text(slot, footer, CARD_LINE),
  ];
}

/**
 * The picture shrinks with a low card but doesn't grow past its full size: a height of 140 gives
 * 140, and 200 gives 158.
 */
const cardArtSize = ({ height }: GameNode) => Math.min(CARD_ART_SIZE, height);

/**
 * A locked card gets no tap handler here, so it can't be selected. Its footer names the building
 * level that opens the slot.
 */
function drawLockedCard(parent: GameNode, slots: PlatformSlots, index: number): void {
  const { buildingId, buildingName, slotName, vacantArt } = slots;
  const hint = `${buildingName}Lv.${getSlotUnlockLevel(buildingId, index)}后可解锁`;
  workshopCard(parent, {
    title: `未解锁${slotName}`,
    isSelected: false,
    isLocked: true,
    painting: slot => {
      const size = cardArtSize(slot);
      picture(slot, vacantArt, { width: size, height: size, greyscale: true, opacity: 60 });
      // The offset scales with the picture, so the sign keeps its place on a smaller card: about
      // 60 at size 158.
      text(slot, '锁', { size: SIGN_SIZE, y: size * 0.38, color: palette.inkSoft });
    },
    footer: listFooter(`${slotName}未解锁`, hint, palette.inkSoft),
  });
}

function drawOpenCard(parent: GameNode, slots: PlatformSlots, index: number): void {
  // One description feeds the whole card. Its active tag is both the badge and the switch that
  // turns the effect line from ink to jade.
  const { title, art, effect, footer, activeTag } = slots.describeCard(index);
  workshopCard(parent, {
    title,
    isSelected: index === slots.selectedIndex,
    isLocked: false,
    painting: slot => {
      const size = cardArtSize(slot);
      picture(slot, art ?? slots.vacantArt, { width: size, height: size });
      // The plus marks a slot that waits for a choice; the stand beneath it is the same art that a
      // locked card shows in grey.
      if (!art) text(slot, '＋', { size: SIGN_SIZE, y: size * 0.38, bold: true, color: palette.accent });
    },
    footer: listFooter(effect, footer, activeTag ? palette.jade : palette.ink),
    badge: activeTag,
    badgeColor: palette.jade,
  });
  onTap(parent, () => slots.select(index));
}

/** The cards of a platform's four slots, on two pages. */
export function platformSlots(parent: GameNode, slots: PlatformSlots): void {
  slotPager(parent, {
    panel: slots.panel,
    count: PLATFORM_SLOT_COUNT,
    selectedIndex: slots.selectedIndex,
    followsSelection: true,
    // With 2 slots unlocked, the indexes 0 and 1 get open cards, 2 and 3 locked ones.
    drawCard: (node, index) =>
      (index < slots.unlockedCount ? drawOpenCard : drawLockedCard)(node, slots, index),
  });
}

export interface SelectedSlot {
  readonly title: string;
  readonly art: string | null;
  /** In place of the picture. */
  readonly vacant: Build;
  /** Under the title: the grade and type of what is in the slot. */
  readonly subtitle: string;
  readonly subtitleColor: Color;
  readonly lines: readonly string[];
  /** Beside the title. */
  readonly controls: readonly Item[];
  /**
   * Exactly two, because the card has two places of growing height for them, each below a divider.
   */
  readonly rows: readonly [Build, Build];
}

/** The details and controls of the selected slot. */
export function selectedSlotCard(parent: GameNode, details: SelectedSlot): void {
  // The constant keeps its checked type inside the drawing callback below; the property would
  // count as possibly null again there.
  const path = details.art;
  const art: Build = path
    ? slot => picture(slot, path, { width: DETAIL_ART_SIZE, height: DETAIL_ART_SIZE })
    : details.vacant;
  // The title row has the height of a button, so controls beside the title fit without moving the
  // lines below it.
  const facts = (parent: GameNode) =>
    column(parent, { height: 0, gap: 6, align: 'start' }, [
      slot =>
        row(slot, { height: BUTTON_HEIGHT, gap: 14 }, [
          grow(slot => text(slot, details.title, { style: 'heading' })),
          ...details.controls,
        ]),
      slot => text(slot, details.subtitle, { style: 'label', color: details.subtitleColor }),
      ...details.lines.map(line => (slot: GameNode) => text(slot, line, { style: 'detail' })),
    ]);
  card(
    parent,
    { name: 'SelectedSlot', background: 'workshopBlock', padding: { x: 26, top: 22, bottom: 10 }, gap: 0 },
    [
      slot => row(slot, { gap: 24 }, [slot => showcase(slot, DETAIL_ART_SIZE + 16, art), grow(facts)]),
      spacer(20),
      divider(),
      grow(details.rows[0]),
      divider(),
      grow(details.rows[1]),
    ],
  );
}
