/*
 * Turns one affair into a card: a stack of rows whose heights are known before anything is drawn.
 * The rows are built first, their sizes are summed into the card's height, and the same rows are
 * handed to the drawing callback, so the two can't disagree. Buttons and offer choices come from
 * the host, and a press on a button reports back through `onActed`.
 */
import type { GameNode } from '../../../engine';
import {
  BUTTON_HEIGHT,
  type Build,
  button,
  card,
  divider,
  fixed,
  grow,
  measureTextHeight,
  palette,
  row,
  type SizedItem,
  type TextOptions,
  tag,
  text,
} from '../../../ui';
import { describeEnvoySkills, envoyRow, offerRows } from '../../envoys/screens/envoyPieces';
import type { DiplomaticRequest } from '../../trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../trade/DiplomaticAffairService';
import { getMerchantOfferGradeLimitCompactText } from '../../trade/merchantOffers';
import type { AffairViewEntry } from '../AffairSource';
import { type AffairCardHost, listAffairButtons } from './affairButtons';

const PADDING = { x: 32, y: 28 };
const GAP = 12;
const PORTRAIT_SIZE = 88;
const BUTTON_WIDTH = 216;
/** A caravan's order for weapons has a line for every kind that the sect can make. */
const MOST_DETAILS = 5;

/** The windowed list needs a card's height before the card is drawn, so every row of a card has a known height. */
export interface AffairCard {
  readonly height: number;
  draw(cell: GameNode): void;
}

/**
 * Measures the wrapped text in advance to get a fixed height. `width` has to be the width the text
 * is drawn in, or lines would wrap differently from what was measured.
 */
function paragraph(value: string, width: number, options: TextOptions = {}): SizedItem {
  const { style = 'detail' } = options;
  // `style` is set again after the spread, because the default isn't in `options` and the drawn
  // style must equal the measured one.
  return fixed(measureTextHeight(value, style, width), slot =>
    text(slot, value, { ...options, style, wrap: true }),
  );
}

function header({ title, categoryName, save }: AffairViewEntry): SizedItem {
  return fixed(50, slot =>
    row(slot, { gap: 16 }, [
      grow(slot => text(slot, title, { style: 'heading' })),
      slot => (save.priority === 'urgent' ? tag(slot, '紧 急', palette.cinnabar) : tag(slot, categoryName)),
    ]),
  );
}

/**
 * Without an envoy, or without a profile for one, this falls back to the plain source text.
 */
function sourceRow({ source, envoy }: AffairViewEntry, width: number): SizedItem {
  const profile = envoy && DiplomaticAffairService.getEnvoyProfile(envoy.forceId, envoy.memberId);
  const color = palette.inkSoft;
  if (!profile) return paragraph(source, width, { color });
  const lines = [
    `${source} · ${profile.genderName}${profile.age}岁 · ${profile.identityName}`,
    `${profile.realmName} · ${describeEnvoySkills(profile)}`,
  ].map(
    (line): Build =>
      slot =>
        text(slot, line, { style: 'caption' }),
  );
  return fixed(PORTRAIT_SIZE, slot => envoyRow(slot, profile, PORTRAIT_SIZE, lines));
}

/**
 * The counts and the price are read when the card is built, so a changed selection shows up here
 * only on a newly built card.
 */
function offerBlock(request: DiplomaticRequest, host: AffairCardHost, width: number): SizedItem[] {
  const selection = host.getSelection(request);
  const { indices, lines, price } = selection;
  const sum = `${getMerchantOfferGradeLimitCompactText(request)}　已选 ${indices.length}/${lines.length} · ${price} 灵石`;
  return [...offerRows(selection), paragraph(sum, width, { color: palette.cinnabar })];
}

function detailRows({ details }: AffairViewEntry, width: number): SizedItem[] {
  return details
    .slice(0, MOST_DETAILS)
    .map((detail, index) =>
      paragraph(`· ${detail}`, width, { color: index === 0 ? palette.accent : palette.ink }),
    );
}

/** Several buttons leave no room for the progress. */
function footer(affair: AffairViewEntry, host: AffairCardHost, onActed: () => void): SizedItem {
  const buttons = listAffairButtons(affair, host);
  const progress = affair.progressText ?? affair.stageText;
  // A card without buttons still keeps a row of 40 for the progress text.
  return fixed(buttons.length > 0 ? BUTTON_HEIGHT : 40, slot =>
    row(slot, { gap: 20, justify: 'end' }, [
      buttons.length <= 1 &&
        grow(slot => text(slot, progress, { style: 'detail', bold: true, color: palette.jade })),
      ...buttons.map(({ label, kind, run }) => {
        const act = () => {
          // The action runs before the callback, so `onActed` sees the state it left behind.
          run();
          onActed();
        };
        return fixed(BUTTON_WIDTH, slot => button(slot, label, act, { kind }));
      }),
    ]),
  );
}

export function createAffairCard(
  affair: AffairViewEntry,
  cardWidth: number,
  host: AffairCardHost,
  onActed: () => void,
): AffairCard {
  const width = cardWidth - 2 * PADDING.x;
  // The type checker narrows `affair.request` through this constant, which works only while
  // `affair` is never reassigned.
  const isOffer = affair.kind === 'diplomacy_request' && affair.request.kind === 'merchant_trade';
  const rows = [
    header(affair),
    sourceRow(affair, width),
    paragraph(affair.description, width),
    divider(),
    ...(isOffer ? offerBlock(affair.request, host, width) : []),
    ...detailRows(affair, width),
    footer(affair, host, onActed),
  ];
  return {
    height: rows.reduce((sum, { size = 0 }) => sum + size + GAP, 2 * PADDING.y - GAP),
    draw: cell => card(cell, { name: `Affair_${affair.save.sourceId}`, padding: PADDING, gap: GAP }, rows),
  };
}
