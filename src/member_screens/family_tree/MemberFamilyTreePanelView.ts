/*
 * Fills the family tree popup with a heading, the pannable canvas, zoom controls, a drawer about
 * the selected person and two closing buttons. Choosing a new centre lays out the family again and
 * rebuilds the whole content, which replaces the canvas, zoom label and drawer held in the fields.
 * Between rebuilds the canvas reports back: a new selection redraws the drawer, and a moved view
 * refreshes the zoom label. People are looked up again by id whenever a button acts on them,
 * because the roster may have changed since the tree was drawn.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode, Label } from '../../engine';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { findPerson } from '../../members/findPerson';
import { isFallen } from '../../members/membership';
import {
  addPiece,
  button,
  column,
  fixed,
  grow,
  type Popup,
  palette,
  rebuildChildren,
  row,
  shape,
  tag,
  text,
} from '../../ui';
import { FamilyCanvas } from './FamilyCanvas';
import { familyPortrait, formatAgeAndRealm } from './familyCard';
import { buildMemberFamilyTree, type FamilyTreeLayout } from './MemberFamilyTreeModel';

const ZOOM_STEP = 1.2;
const DRAWER_HEIGHT = 216;
const SMALL_BUTTON = { kind: 'plain', size: 30 } as const;

/**
 * Gives null after telling the player by toast, so callers need only stop.
 */
function findOrToast(id: string): DiscipleRecord | null {
  const person = findPerson(id);
  if (!person) ToastCenter.show('该人物当前不在宗门名册中');
  return person;
}

/**
 * The candidates for kin are the disciples followed by the sect's children, who come from a
 * service of their own. A centre without a recorded relationship is laid out with a null partner.
 */
function layOutFamily(center: DiscipleRecord): FamilyTreeLayout {
  return buildMemberFamilyTree(
    center,
    [...DiscipleRepository.listAll(), ...SectOffspringService.listChildren()],
    DiscipleRepository.getRosterIndex,
    DaoPartnerService.getLatestRelationship(center.id)?.partner ?? null,
  );
}

/**
 * Lines for the drawer below the name. A null member is someone known only through a relative's
 * record, so there is no age, realm or root to give.
 */
function describe(member: DiscipleRecord | null): string[] {
  if (!member) return ['当前不在宗门名册中', '保留出生时的姓名与亲缘关系'];
  const root = getSpiritRootById(member.spiritRootId)?.name ?? '灵根未录';
  return [formatAgeAndRealm(member), isFallen(member) ? `${root} · 已陨落` : root];
}

/** The content of the family tree's popup: the canvas, its controls, and a drawer with the selected person. */
export class MemberFamilyTreePanelView {
  /**
   * The three fields are set by the builders inside build, so nothing may read them before its
   * column has been made.
   */
  private canvas!: FamilyCanvas;
  private zoomLabel!: Label;
  private drawer!: GameNode;

  /**
   * startId stays the same however far the player walks, which is what lets 回到起点 return to the
   * first person.
   */
  constructor(
    private readonly popup: Popup,
    private readonly startId: string,
    private readonly inspect: (member: DiscipleRecord) => void,
  ) {}

  /**
   * If the person is gone, the toast is the only effect and the tree already shown stays as it is.
   */
  showFamily(id: string): void {
    const center = findOrToast(id);
    if (center) rebuildChildren(this.popup.content, () => this.build(center));
  }

  private build(center: DiscipleRecord): void {
    const layout = layOutFamily(center);
    // Counts distinct members, not cards: someone with two cards counts once, and people without a
    // member drop out. Four cards, two of them for one member and one with a null member, give 2.
    const count = new Set(layout.people.flatMap(({ member }) => member ?? [])).size;
    column(this.popup.content, { gap: 16 }, [
      slot =>
        column(slot, { gap: 4 }, [
          slot => text(slot, `${center.name} · 五代亲缘`, { style: 'heading' }),
          slot => text(slot, `父母双系  ·  上下各两代  ·  本图 ${count} 位人物`, { style: 'detail' }),
          slot => text(slot, '金框为家谱中心   ·   青框为选中人物', { style: 'caption' }),
        ]),
      grow(slot => this.buildCanvas(slot, layout)),
      slot => this.buildZoomRow(slot),
      slot => text(slot, '拖动浏览 · 双指或滚轮缩放 · 点击人物查看资料', { style: 'caption' }),
      fixed(DRAWER_HEIGHT, slot => {
        this.drawer = addPiece(slot, 'FamilyPersonDrawer', {}, slot.width, slot.height);
      }),
      slot =>
        row(slot, { gap: 40, padding: { x: 100 } }, [
          grow(slot => button(slot, '回到起点', () => this.showFamily(this.startId), { kind: 'plain' })),
          grow(slot => button(slot, '收起家谱', () => this.popup.close())),
        ]),
    ]);
    // Both need the canvas as well as the label or drawer, so they wait until the column has made
    // all of them.
    this.showZoom();
    this.renderDrawer();
  }

  private buildCanvas(parent: GameNode, layout: FamilyTreeLayout): void {
    const { width, height } = parent;
    shape(parent, drawing =>
      drawing
        .rect(-width / 2, -height / 2, width, height)
        .fill(palette.paperShade, 0.55)
        .stroke(palette.gold, 3, 0.7),
    );
    this.canvas = new FamilyCanvas(parent, layout, () => this.renderDrawer());
    // Listens only after the canvas has been constructed, so the first percentage has to come from
    // build.
    this.canvas.view.moved.add(() => this.showZoom());
  }

  private buildZoomRow(parent: GameNode): void {
    // The two steps are reciprocal: a press on ＋ undoes one on － as long as neither runs into a
    // zoom limit.
    row(parent, { gap: 14 }, [
      fixed(116, slot => button(slot, '－', () => this.canvas.view.zoomBy(1 / ZOOM_STEP), SMALL_BUTTON)),
      fixed(116, slot => button(slot, '＋', () => this.canvas.view.zoomBy(ZOOM_STEP), SMALL_BUTTON)),
      grow(slot => {
        this.zoomLabel = text(slot, '', { name: 'ZoomLabel', style: 'label', align: 'center' });
      }),
      fixed(210, slot => button(slot, '完整视图', () => this.canvas.fitTree(), SMALL_BUTTON)),
      fixed(210, slot => button(slot, '聚焦人物', () => this.canvas.focusSelected(), SMALL_BUTTON)),
    ]);
  }

  private showZoom(): void {
    this.zoomLabel.text = `${Math.round(100 * this.canvas.view.zoom)}%`;
  }

  private renderDrawer(): void {
    const person = this.canvas.selected;
    const { member } = person;
    // Relies on the canvas having a highlight colour for whoever is selected. The same colour
    // marks the relation tag and the portrait's ring, which ties the drawer to the card.
    const color = this.canvas.getHighlight(person)!;
    const facts = (slot: GameNode) =>
      column(slot, { height: 0, gap: 6, align: 'start' }, [
        slot => tag(slot, person.relation, color),
        slot => text(slot, person.name, { style: 'heading' }),
        slot =>
          column(
            slot,
            { align: 'start' },
            describe(member).map(line => slot => text(slot, line, { style: 'caption' })),
          ),
      ]);
    const actions = (slot: GameNode, id: string) =>
      column(slot, { justify: 'between' }, [
        slot => button(slot, '人物资料', () => this.showProfile(id), { ...SMALL_BUTTON, kind: 'primary' }),
        slot => button(slot, '以此为中心', () => this.showFamily(id), SMALL_BUTTON),
      ]);
    // Without a member there is no id to look up, so the column with the two buttons is left out
    // and the facts take its room.
    rebuildChildren(this.drawer, () =>
      row(this.drawer, { background: 'card', padding: { x: 28, y: 26 }, gap: 26 }, [
        slot => familyPortrait(slot, person, 150, color),
        grow(facts),
        member && fixed(230, slot => actions(slot, member.id)),
      ]),
    );
  }

  /**
   * Looks the person up before closing, so that a refusal leaves the tree open. The popup closes
   * before the profile is shown, not after it.
   */
  private showProfile(id: string): void {
    const member = findOrToast(id);
    if (!member) return;
    this.popup.close();
    this.inspect(member);
  }
}
