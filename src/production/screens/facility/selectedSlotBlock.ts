/*
 * Draws the selected slot as a row: its painting on the left, and on the right a heading with the
 * upgrade button and the continuous switch, above one row for the recipe and one for the worker.
 * Both choices are first reduced to a ChoiceRow, so a single function draws them and applies the
 * same rule about when a picker may open. Everything is read from one SlotView, which the pickers
 * and the upgrade popup receive in turn.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { getRealmName } from '../../../members/DiscipleTypes';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  BUTTON_HEIGHT,
  type Build,
  button,
  column,
  divider,
  fixed,
  gradeColor,
  grow,
  palette,
  row,
  shape,
  text,
  toggle,
} from '../../../ui';
import { isContinuous } from '../../facility/WorkSlot';
import { isWorkAutomatic } from '../../isWorkAutomatic';
import { openRecipePicker, recipeIcon } from '../popups/recipePicker';
import { openSlotUpgrade } from '../popups/slotPopups';
import { describeAttributes, openWorkerPicker } from '../popups/workerPicker';
import type { RecipeChoice, WorkerChoice } from './FacilityScreen';
import type { SlotView } from './SlotView';
import { slotPainting } from './slotPainting';

/** The width of the recess in the painted frame. */
const RECESS_WIDTH = 226;
const PAINTING_SIDE = 196;
const ICON_SIZE = 60;
/** The note of a vacant post wraps. */
const WORKER_ROW_HEIGHT = { usual: 102, withLongNote: 126 };

/**
 * What differs between the recipe row and the worker row. Just the worker row sets a note.
 */
interface ChoiceRow {
  readonly choice: RecipeChoice | WorkerChoice;
  readonly icon: Build;
  /** Null while nothing is chosen. */
  readonly value: string | null;
  readonly note?: string;
  openPicker(view: SlotView): void;
}

/** The slot's painting on a disc in the colour of its grade. */
function showpiece(parent: GameNode, { screen, slot, state, grade }: SlotView): void {
  // 226 / 2 - 8 gives a radius of 105, which keeps the disc 8 clear of the recess on each side;
  // the inner tint has a radius of 97.
  const radius = RECESS_WIDTH / 2 - 8;
  shape(parent, drawing =>
    drawing
      .circle(0, 0, radius)
      .fill(palette.paper, 0.7)
      .stroke(gradeColor(grade), 3, 0.45)
      .circle(0, 0, radius - 8)
      .fill(gradeColor(grade), 0.1),
  );
  // Added after the disc, so that it lies on top of it.
  slotPainting(parent, screen.paintings, slot.level, PAINTING_SIDE, state);
}

function continuousSwitch(parent: GameNode, { screen, facility, slot, state }: SlotView): void {
  const { title, toasts } = screen.continuous;
  const addToggle = (place: GameNode) => {
    const change = (isOn: boolean) => {
      // The facility has the last word: if it refuses, the toggle is set back to the opposite of
      // what was asked. The upgrading toast appears whether or not the change was accepted, while
      // the on and off toasts need acceptance.
      const isAccepted = facility.setContinuous(isOn);
      if (!isAccepted) made.set(!isOn);
      if (toasts && state === 'upgrading') ToastCenter.show(toasts.upgrading);
      else if (toasts && isAccepted) ToastCenter.show(isOn ? toasts.on : toasts.off);
    };
    // The handler refers to this constant, so it may not run until toggle() has returned.
    const made = toggle(place, isContinuous(slot), change, { width: 76, height: 40 });
  };
  row(parent, { name: 'ContinuousSwitch', width: 0, gap: 8 }, [
    place => text(place, title, { style: 'caption', color: palette.ink }),
    addToggle,
  ]);
}

function heading(parent: GameNode, view: SlotView): void {
  const { screen, name, grade, gradeName } = view;
  const upgrade = screen.getUpgradeButton(view);
  const level = `${gradeName} · Lv.${view.slot.level}`;
  const statusLines = screen
    .getStatusLines(view)
    .map(line => (slot: GameNode) => text(slot, line.text, { style: 'caption', color: line.color }));
  row(parent, { gap: 10 }, [
    grow(slot =>
      column(slot, { height: 0, align: 'start' }, [
        slot =>
          row(slot, { gap: 12 }, [
            slot => text(slot, name, { style: 'heading' }),
            grow(slot => text(slot, level, { style: 'caption', bold: true, color: gradeColor(grade) })),
          ]),
        ...statusLines,
      ]),
    ),
    slot =>
      column(slot, { width: 0, gap: 4, align: 'end' }, [
        slot =>
          button(slot, upgrade.text, () => openSlotUpgrade(view), {
            name: 'UpgradeSlot',
            kind: 'plain',
            width: 176,
            size: 28,
            enabled: !upgrade.isDimmed,
          }),
        slot => continuousSwitch(slot, view),
      ]),
  ]);
}

/** Why the choice can't be changed now. Automatic work would leave the player no moment in which it can. */
function getBusyText({ screen, facility, slot, state }: SlotView, { busyTexts }: ChoiceRow['choice']) {
  // A state without an entry yields undefined, which leaves the choice free.
  const text = busyTexts[state];
  // A continuous slot doesn't get the longer text, nor does any state but working. The addition is
  // only ever appended to an existing busy text, never shown alone.
  const isRefilled = state === 'working' && !isContinuous(slot) && isWorkAutomatic(facility);
  return text && isRefilled ? `${text}；完成后由${screen.automaticWork}接续，可在峰主殿关闭` : text;
}

function choiceRow(
  parent: GameNode,
  view: SlotView,
  { choice, icon, value, note, openPicker }: ChoiceRow,
): void {
  const { screen, state } = view;
  const busyText = getBusyText(view, choice);
  // Checks the busy text itself instead of relying on the button's enabled flag. Three outcomes
  // follow: without a busy text the picker opens; in a working slot whose choice has opensAtWork,
  // the toast shows and the picker opens too; otherwise there is just the toast.
  const open = () => {
    if (busyText) ToastCenter.show(busyText);
    if (!busyText || (state === 'working' && choice.opensAtWork)) openPicker(view);
  };
  // A null value is replaced by the vacant text, in a softer colour and not bold. The note below
  // wraps in that case only.
  const valueStyle = {
    style: 'detail',
    bold: !!value,
    color: value ? palette.ink : palette.inkSoft,
  } as const;
  row(parent, { name: `Row_${choice.rowTitle}`, gap: 8 }, [
    icon,
    grow(slot =>
      column(slot, { height: 0, align: 'start' }, [
        slot => text(slot, choice.rowTitle, { style: 'caption', color: palette.accent }),
        slot => text(slot, value ?? choice.vacantText, valueStyle),
        !!note && (slot => text(slot, note, { style: 'caption', wrap: !value, lineHeight: 28 })),
      ]),
    ),
    slot =>
      button(slot, screen.getRowButtonText(value !== null), open, {
        name: screen.nodeNames.rowButton,
        width: 100,
        size: 28,
        enabled: !busyText,
      }),
  ]);
}

function describeRecipeRow({ screen: { recipes }, recipe }: SlotView): ChoiceRow {
  return {
    choice: recipes,
    // The icon is drawn for a null recipe as well, so the row keeps its shape while nothing is
    // chosen.
    icon: slot => recipeIcon(slot, recipes, recipe, ICON_SIZE),
    value: recipe && recipes.formatName(recipe),
    openPicker: openRecipePicker,
  };
}

function describeWorkerRow({ screen: { workers }, facility, worker }: SlotView): ChoiceRow {
  return {
    choice: workers,
    // The portrait, too, is drawn without a worker. The note then changes from the worker's
    // attributes to the vacant note, which may be undefined.
    icon: slot => memberPortrait(slot, worker, ICON_SIZE),
    value: worker && `${worker.name}　${getRealmName(worker.realm)}`,
    note: worker ? describeAttributes(facility, worker) : workers.vacantNote,
    openPicker: openWorkerPicker,
  };
}

/** The selected slot: its painting, its state, and what is made there by whom. */
export function selectedSlotBlock(parent: GameNode, view: SlotView): GameNode {
  const padding = { left: 24, right: 20, y: 16 };
  // Must agree with the note chosen in describeWorkerRow. A vacant post with a note gets a row of
  // 126 for the wrapped text; a filled post, or one without a note, gets 102.
  const hasLongNote = !view.worker && view.screen.workers.vacantNote !== undefined;
  return row(parent, { name: 'SelectedSlot', background: 'workshopDetail', padding, gap: 12 }, [
    fixed(RECESS_WIDTH, slot => showpiece(slot, view)),
    grow(slot =>
      column(slot, { height: 0, gap: 4 }, [
        slot => heading(slot, view),
        divider(),
        fixed(BUTTON_HEIGHT, slot => choiceRow(slot, view, describeRecipeRow(view))),
        divider(),
        fixed(WORKER_ROW_HEIGHT[hasLongNote ? 'withLongNote' : 'usual'], slot =>
          choiceRow(slot, view, describeWorkerRow(view)),
        ),
      ]),
    ),
  ]);
}
