/*
 * Shows the formation plate of a team in the making and lets the player choose another in a popup.
 * teamPlateRow words the present state and offers a button, which opens openPlateSelector with the
 * same draft. A choice is written straight into that draft, the popup closes and onChosen tells
 * the caller, who must draw the row again, since it does not update itself. The wording can be
 * replaced, so the row can serve a team that is not a preset.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { ArrayPlateInstanceRepository } from '../../../catalogs/instances/ArrayPlateInstanceRepository';
import { type ArrayPlateDefinition, findTeamPlate } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { getFormationIconPath } from '../../../catalogs/recipes/ZhentuCatalog';
import { markUnused } from '../../../catalogs/unusedGoods';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import {
  type Build,
  button,
  column,
  getPopupSizeFor,
  gradeColor,
  onTap,
  Popup,
  palette,
  picture,
  rebuildChildren,
  row,
  text,
} from '../../../ui';
import { listTeamPlateOptions, type TeamPlateOption } from '../../deployment/PresetDraft';
import { backButton, hint, lines, pagedRows, rowGround } from './deploymentPieces';

const PLATES_PER_PAGE = 4;
const NO_MEMBERS = '请先选择启阵成员';

/** A team that is being put together. */
interface PlateDraft {
  readonly memberIds: ReadonlySet<string>;
  /**
   * The product id of the plate, or null for no formation. It is the one field written here; the
   * members are only read.
   */
  plateId: string | null;
}

export interface TeamPlateWording {
  /** Shown while no plate is chosen. */
  readonly invitation: string;
  /** Says when the plate is used up. */
  readonly cost: string;
  getSelectorNote(memberCount: number): string;
}

/**
 * Used when the caller gives no wording: for a preset the plate is used up on dispatch, not when
 * it is chosen.
 */
const PRESET_WORDING: TeamPlateWording = {
  invitation: '可选择库房中的队伍战阵阵盘',
  cost: '派遣时消耗',
  getSelectorNote: memberCount => `当前编队${memberCount}人 · 阵盘派遣时消耗，本次行动生效`,
};

function plateIcon({ formationType }: ArrayPlateDefinition, size: number): Build {
  return slot =>
    picture(slot, getFormationIconPath('array_plate', 'team', formationType), { width: size, height: size });
}

/**
 * Returns the row without a handler, so the selector can attach the choice to the whole of it.
 */
function optionRow(parent: GameNode, { plate, count }: TeamPlateOption, isChosen: boolean): GameNode {
  const title = `${GRADE_NAMES[plate.grade]} · ${plate.name}`;
  return row(parent, { name: 'PlateOption', padding: { x: 20 }, gap: 18, background: rowGround(isChosen) }, [
    plateIcon(plate, 104),
    lines(
      slot => text(slot, title, { style: 'label', color: gradeColor(plate.grade) }),
      slot =>
        text(slot, markUnused(plate.productId, plate.effectDescription), { style: 'caption', wrap: true }),
    ),
    slot => text(slot, `库存 ${count}`, { style: 'detail', color: palette.accent }),
  ]);
}

function openPlateSelector(owner: GameNode, draft: PlateDraft, note: string, onChosen: () => void): void {
  // Read once on opening, so all pages of the popup show the same options and counts.
  const options = listTeamPlateOptions();
  // Missing members are reported before missing plates, so a player lacking both is first told to
  // choose members.
  if (draft.memberIds.size === 0 || options.length === 0) {
    ToastCenter.show(draft.memberIds.size === 0 ? NO_MEMBERS : '库房中没有可用的队伍战阵阵盘');
    return;
  }
  const popup = new Popup({ owner, title: '选择队伍战阵', width: 860, ...getPopupSizeFor(930) });
  popup.body.name = 'TeamPlateSelector';
  // Takes the plate id now and returns the handler that runs on the tap. The draft must be written
  // before onChosen, because the caller redraws from it and would otherwise show the former plate.
  // Null goes the same way and removes the formation.
  const choose = (plateId: string | null) => () => {
    draft.plateId = plateId;
    popup.close();
    onChosen();
  };
  const draw = (slot: GameNode, option: TeamPlateOption) => {
    const { productId } = option.plate;
    onTap(optionRow(slot, option, productId === draft.plateId), choose(productId));
  };
  // Hands itself to the pager and rebuilds the whole content for the page asked for, reading the
  // chosen plate from the draft as it draws.
  const turnTo = (page: number) =>
    rebuildChildren(popup.content, () =>
      column(popup.content, { gap: 16 }, [
        hint(note),
        ...pagedRows({ entries: options, perPage: PLATES_PER_PAGE, page, draw, turnTo }),
        backButton('不配置战阵', choose(null)),
      ]),
    );
  // The first page is drawn before the popup opens, so it does not appear empty.
  turnTo(0);
  popup.open();
}

/** The draft's team formation, with the button that chooses it in a popup that closes with `owner`. */
export function teamPlateRow(
  parent: GameNode,
  owner: GameNode,
  draft: PlateDraft,
  onChosen: () => void,
  { invitation, cost, getSelectorNote } = PRESET_WORDING,
): void {
  const plate = findTeamPlate(draft.plateId);
  const hasMembers = draft.memberIds.size > 0;
  // The cases are tried in order, and having no members outranks a plate already chosen: the title
  // still names that plate, but the detail asks for members. With both present, the stock is
  // counted anew at each drawing.
  const describe = (): [detail: string, caption: string] => {
    if (!hasMembers) return [NO_MEMBERS, '未选成员'];
    if (!plate) return [`${invitation} · ${cost}`, '选择战阵'];
    const stock = ArrayPlateInstanceRepository.countStoredByTemplateId(plate.productId);
    return [`${GRADE_NAMES[plate.grade]} · 库房${stock}块 · ${cost}`, '更换战阵'];
  };
  const [detail, caption] = describe();
  // The note is made on the tap and so counts the members at that moment. getSelectorNote was
  // taken out of its wording object and is called bare, so an implementation must not use `this`.
  const open = () => openPlateSelector(owner, draft, getSelectorNote(draft.memberIds.size), onChosen);
  row(parent, { name: 'TeamPlate', background: 'card', height: 132, padding: { x: 26 }, gap: 16 }, [
    plate && plateIcon(plate, 84),
    lines(
      slot => text(slot, `队伍战阵\u3000${plate?.name ?? '未配置'}`, { style: 'label' }),
      slot => text(slot, detail, { style: 'caption' }),
    ),
    slot => button(slot, caption, open, { width: 184, size: 30, enabled: hasMembers }),
  ]);
}
