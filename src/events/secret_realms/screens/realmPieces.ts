import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Color, GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  type Build,
  card,
  column,
  fixed,
  grow,
  type Item,
  leader,
  onTap,
  palette,
  picture,
  pin,
  type RowButton,
  row,
  spacer,
  type TextOptions,
  tabs,
  text,
  wash,
} from '../../../ui';
import { secretRealmGrowthRange } from '../WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import type { RealmPage, RealmScreen } from './RealmScreen';

const LANDSCAPE_HEIGHT = 300;
/** The part of the landscape left of its gate. */
const INSCRIPTION_WIDTH = 500;
const INSCRIPTION_OUTLINE = { color: palette.inkDeep, width: 3 };
const MOTTO_LINE_HEIGHT = 29;

const DETAIL_TABS = [
  { id: 'details', label: '秘境详情' },
  { id: 'parties', label: '赴会宗门' },
  { id: 'history', label: '历史记录' },
] as const;

export const line =
  (value: string, options?: TextOptions): Build =>
  slot =>
    text(slot, value, options);

export const caption = (value: string): Build => line(value, { style: 'caption' });

/** Light lettering on the landscape. */
export const inscription = (value: string, options?: TextOptions): Build =>
  line(value, { style: 'detail', color: palette.paper, outline: INSCRIPTION_OUTLINE, ...options });

export const inscribedTitle = (value: string, size = 64): Build =>
  inscription(value, { size, bold: true, color: palette.goldBright });

function motto(words: string): Build {
  const characters = [...words];
  return inscription(characters.join('\n'), {
    style: 'caption',
    color: palette.parchment,
    align: 'center',
    lineHeight: MOTTO_LINE_HEIGHT,
    width: MOTTO_LINE_HEIGHT,
    height: MOTTO_LINE_HEIGHT * characters.length,
  });
}

/** The realm's gate in its mountains, with lines beside the gate and a vertical motto at either edge. */
export function landscape(
  parent: GameNode,
  { realm }: RealmScreen,
  lines: readonly Item[],
  [left = '', right = '']: readonly string[] = [],
): GameNode {
  const node = row(parent, { name: 'RealmLandscape', height: LANDSCAPE_HEIGHT, padding: { x: 22 } }, [
    !!left && motto(left),
    fixed(INSCRIPTION_WIDTH, slot => column(slot, { height: 0, gap: 6, padding: { x: 24 } }, lines)),
    spacer(),
    !!right && motto(right),
  ]);
  const { width, height } = node;
  const path = `textures/world/secret_realm_landscape_${realm.attribute}`;
  picture(node, path, { width, height, fallback: wash(palette.jadeDeep, 1) }).node.setSiblingIndex(0);
  return node;
}

/** Adds a small note to a top corner of the landscape. */
export function cornerNote(painting: GameNode, note: string, corner: 'left' | 'right'): GameNode {
  const style = { name: 'CornerNote', width: 0, height: 38, padding: { x: 14 } };
  const node = row(painting, { ...style, background: wash(palette.inkDeep, 0.6) }, [
    line(note, { style: 'caption', color: palette.paper }),
  ]);
  pin(node, { top: 14, [corner]: 16 });
  return node;
}

/** The landscape with what the realm grants. */
export function growthLandscape(parent: GameNode, screen: RealmScreen): void {
  const { attributeName, ceiling } = screen;
  const [lowest, highest] = secretRealmGrowthRange(ceiling);
  const lines = [
    inscribedTitle(`${attributeName}洗练`),
    inscription(`${attributeName}越低，提升越多`),
    inscription(`基础增益${lowest}～${highest}点`),
  ];
  const painting = landscape(parent, screen, lines, ['问道长生　兴我仙门', '机缘造化']);
  cornerNote(painting, GameTimeService.formatDate(), 'right');
}

export function detailTabs(parent: GameNode, { page, go }: RealmScreen): void {
  tabs<RealmPage>(parent, DETAIL_TABS, page, go);
}

export const link =
  (label: string, run: () => void): Build =>
  slot =>
    onTap(text(slot, label, { style: 'detail', bold: true, color: palette.jade, name: 'Link' }).node, run);

/** A small heading with a line, and a link or a count at its end. */
export const heading =
  (title: string, trailing?: Item): Build =>
  slot =>
    row(slot, { height: 52, gap: 20 }, [
      line(title, { style: 'label', color: palette.accent }),
      leader(),
      trailing,
    ]);

/** A status over a note, for the end of a member's row. */
export function remark(status: string, color: Color, note: string): Item {
  return slot =>
    column(slot, { width: 0, height: 0, align: 'end' }, [
      line(status, { style: 'label', color }),
      caption(note),
    ]);
}

/** A portrait that opens the member's card. */
export function tappablePortrait(screen: RealmScreen, member: DiscipleRecord, diameter: number): Build {
  return slot => onTap(memberPortrait(slot, member, diameter), () => screen.showMember(member));
}

/** Members side by side, each with a name and further lines under the portrait. */
export function lineUp(
  screen: RealmScreen,
  members: readonly DiscipleRecord[],
  describe: (member: DiscipleRecord) => readonly Item[],
): Build {
  const figure = (member: DiscipleRecord) =>
    grow(slot =>
      column(slot, { gap: 2 }, [
        tappablePortrait(screen, member, 96),
        line(member.name, { style: 'detail', bold: true }),
        ...describe(member),
      ]),
    );
  return slot => row(slot, { gap: 8, align: 'start' }, members.map(figure));
}

export function locateButton({ locate }: RealmScreen): RowButton {
  return { label: '地图定位', kind: 'plain', run: locate };
}

/** Leads to the dispatch page, or says why no team can be sent. */
export function dispatchButton({ realm, go }: RealmScreen, closedLabel = '派遣队伍'): RowButton {
  const reason = Realms.dispatchReason(realm);
  if (!reason) return { label: '派遣队伍', run: () => go('dispatch') };
  return { label: closedLabel, enabled: false, run: () => ToastCenter.show(reason) };
}

/** Adds or removes a member. One more than `limit` is refused with a toast. */
export function toggleMember(
  { selectedIds, select }: RealmScreen,
  { id }: DiscipleRecord,
  limit: number,
  refusal: string,
): void {
  if (selectedIds.includes(id)) select(selectedIds.filter(each => each !== id));
  else if (selectedIds.length < limit) select([...selectedIds, id]);
  else ToastCenter.show(refusal);
}

export function rulesCard(title: string, rules: readonly string[], getMark: (index: number) => string): Item {
  const rule = (words: string, index: number) => (slot: GameNode) =>
    row(slot, { gap: 16 }, [
      line(getMark(index), { style: 'label', color: palette.accent }),
      grow(line(words)),
    ]);
  return slot => card(slot, { title, gap: 12 }, rules.map(rule));
}

export function entryRulesCard(): Item {
  const rules = ['每宗最多派遣5人', '入境名额1～3人，开启时评定', '比武第1名3个，第2、3名各2个，其余各1个'];
  return rulesCard('派遣与入境', rules, () => '·');
}
