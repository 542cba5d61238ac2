import type { FrameSlices } from '../../time/FrameSlices';
import {
  CHECKSUM_KEY,
  EncodedText,
  isInsideCharacter,
  recycleBytes,
  TextBuilder,
  TextChecksum,
} from './SaveText';

/** Shorter texts are concatenated; longer ones are passed on as they are, since every copy costs time and memory. */
const SHORT_LENGTH = 512;
/** After this many passes, a record that keeps changing is read synchronously: a late frame is better than no save. */
const MAX_PASSES = 8;
/** Values are split into pieces down to this depth, which is a single member of a force. */
const PIECE_DEPTH = 2;
/** More than a long game needs. Systems provide memory only for the pages that are written to. */
const TEXT_BYTES = 32_000_000;
const SECTIONS_BYTES = 4_000_000;
const STREAM_PART_BYTES = 60_000;
const CHECKSUM_STEP_BYTES = 200_000;

/**
 * The members of the other forces: nine tenths of an old game, and too many to be read twice. While game time is held,
 * they change only together with something else in their section, such as the battle that they are in. The simulator
 * and the random tapper check this.
 */
const ROSTERS = { section: 'world', key: 'forceRosters' };

type JsonObject = Record<string, unknown>;

/** A piece of JSON text; null stands for the rosters. */
type Piece = string | null;

/** Keeps game time from passing while a record is read. */
export interface TimeHold {
  /**
   * Resolves when time is held and no work is under way. Returns false if time may have passed since the last call, or
   * work was done, so that more than the player's acts may have changed the record.
   */
  waitUntilQuiet(): Promise<boolean>;
  release(): void;
}

function isLeaf(value: unknown): boolean {
  return typeof value !== 'object' || value === null || typeof (value as JsonObject).toJSON === 'function';
}

function isWritten(value: unknown): boolean {
  return value !== undefined && typeof value !== 'function' && typeof value !== 'symbol';
}

function toJson(value: unknown): string {
  return JSON.stringify(value) ?? 'null';
}

function takeText(short: { text: string }): string {
  const { text } = short;
  short.text = '';
  return text;
}

/** Yields the JSON text of a value in pieces; `short` buffers text that is too short to yield. */
function* writeJson(
  value: unknown,
  depth: number,
  short: { text: string },
  rosters: unknown,
): Generator<Piece> {
  if (value === rosters) {
    yield takeText(short);
    yield null;
    return;
  }
  if (depth === 0 || isLeaf(value)) {
    const json = toJson(value);
    if (json.length < SHORT_LENGTH) {
      short.text += json;
      if (short.text.length >= SHORT_LENGTH) yield takeText(short);
    } else {
      yield takeText(short);
      yield json;
    }
    return;
  }
  const isArray = Array.isArray(value);
  const holder = value as JsonObject;
  short.text += isArray ? '[' : '{';
  let separator = '';
  for (const key of isArray ? value.keys() : Object.keys(holder)) {
    const member = holder[key];
    if (!isArray && !isWritten(member)) continue;
    short.text += isArray ? separator : `${separator}${JSON.stringify(key)}:`;
    separator = ',';
    yield* writeJson(member, depth - 1, short, rosters);
  }
  short.text += isArray ? ']' : '}';
}

function* writePieces(value: unknown, rosters?: object): Generator<Piece> {
  const short = { text: '' };
  // Nothing in the record is equal to `short`.
  yield* writeJson(value, PIECE_DEPTH, short, rosters ?? short);
  yield short.text;
}

function findRosters(record: JsonObject): object | undefined {
  const rosters = (record[ROSTERS.section] as JsonObject | undefined)?.[ROSTERS.key];
  return typeof rosters === 'object' && rosters !== null ? rosters : undefined;
}

function listSections(record: JsonObject): string[] {
  return Object.keys(record).filter(key => key !== CHECKSUM_KEY && isWritten(record[key]));
}

/** The sections' text without the rosters, as one pass has read it. */
interface Pass {
  text: TextBuilder;
  /** Where each section begins. */
  starts: Map<string, number>;
  /** Where the rosters belong. */
  rostersPlace: number;
  /** The sections that differ from the earlier pass. */
  changed: Set<string>;
}

function areEqualFrom(
  bytes: Uint8Array,
  start: number,
  others: Uint8Array | undefined,
  otherStart: number,
): boolean {
  if (!others) return false;
  for (let i = start; i < bytes.length; i++) if (bytes[i] !== others[i - start + otherStart]) return false;
  return true;
}

/** Keeps the text as bytes: strings would have to be copied by the garbage collector, which delays frames. */
async function readSections(record: JsonObject, slices: FrameSlices, earlier?: Pass): Promise<Pass> {
  const text = new TextBuilder(SECTIONS_BYTES);
  const starts = new Map<string, number>();
  const removed = [...(earlier?.starts.keys() ?? [])].filter(key => !isWritten(record[key]));
  const changed = new Set(removed);
  let rostersPlace: number | null = null;
  const rosters = findRosters(record);
  for (const key of listSections(record)) {
    text.add(`${text.length === 0 ? '{' : ','}${JSON.stringify(key)}:`);
    const start = text.length;
    starts.set(key, start);
    const startBefore = earlier?.starts.get(key) ?? -1;
    for (const piece of writePieces(record[key], rosters)) {
      const at = text.length;
      if (piece === null) rostersPlace = at;
      else text.add(piece);
      if (!areEqualFrom(text.bytes, at, earlier?.text.bytes, at - start + startBefore)) changed.add(key);
      if (slices.isSpent) await slices.rest();
    }
    // Plain fields, such as the time of the write, can't change during a pass; see `readRecord`.
    if (isLeaf(record[key])) changed.delete(key);
  }
  return { text, starts, rostersPlace: rostersPlace ?? text.length, changed };
}

async function addRosters(
  text: TextBuilder,
  rosters: object | undefined,
  slices: FrameSlices,
): Promise<void> {
  if (!rosters) return;
  for (const piece of writePieces(rosters)) {
    text.add(piece!);
    if (slices.isSpent) await slices.rest();
  }
}

interface RecordText {
  sections: Pass;
  /** The text up to the end of the rosters, as it was when they were read. */
  text: TextBuilder;
  rostersStart: number;
}

async function readRecord(
  record: JsonObject,
  slices: FrameSlices,
  hold: TimeHold,
  stamp: () => void,
): Promise<RecordText> {
  const text = new TextBuilder(TEXT_BYTES);
  let rostersStart: number | null = null;
  let sections: Pass | undefined;
  for (let pass = 1; ; pass++) {
    // Each pass starts a fresh slice, so that `stamp` doesn't add to other work.
    if (pass > 1) await slices.rest();
    if (!(await hold.waitUntilQuiet())) rostersStart = null;
    slices.isUninterrupted = pass > MAX_PASSES;
    const restsBefore = slices.restCount;
    stamp();
    // A save on leaving the page stamps the record too, and must not mix its revision into this text.
    const moment = { ...record };
    const earlier = sections;
    sections = await readSections(moment, slices, earlier);
    if (earlier) recycleBytes(earlier.text.bytes);
    const { changed, rostersPlace } = sections;
    if (rostersStart !== null && changed.size === 0) return { sections, text, rostersStart };
    if (changed.has(ROSTERS.section)) rostersStart = null;
    if (rostersStart === null) {
      rostersStart = rostersPlace;
      text.length = 0;
      text.addBytes(sections.text.bytes.subarray(0, rostersPlace));
      await addRosters(text, findRosters(moment), slices);
    }
    // Nothing else has run since the pass began.
    if (slices.restCount === restsBefore) return { sections, text, rostersStart };
  }
}

async function computeChecksum(bytes: Uint8Array, slices: FrameSlices): Promise<TextChecksum> {
  const checksum = new TextChecksum();
  for (let start = 0, end = 0; start < bytes.length; start = end) {
    end = Math.min(bytes.length, start + CHECKSUM_STEP_BYTES);
    while (isInsideCharacter(bytes, end)) end--;
    checksum.add(bytes.subarray(start, end));
    if (slices.isSpent) await slices.rest();
  }
  return checksum;
}

async function completeText(
  record: object,
  { sections, text, rostersStart }: RecordText,
  slices: FrameSlices,
): Promise<EncodedText> {
  const { bytes } = sections.text;
  // The player may have changed the beginning after the rosters were read.
  text.replaceStart(rostersStart, bytes.subarray(0, sections.rostersPlace));
  text.addBytes(bytes.subarray(sections.rostersPlace));
  recycleBytes(bytes);
  const checksum = await computeChecksum(text.bytes, slices);
  text.add(checksum.finish(record));
  return new EncodedText(text.bytes);
}

/**
 * Serializes a consistent snapshot of a record over several frames, without tracking changes. Game time is held
 * meanwhile, but the player may act, so the sections are read again until nothing has changed since the pass before.
 * `stamp` updates the fields that depend on the moment, before each pass.
 */
export async function takeRecordSnapshot(
  record: object,
  slices: FrameSlices,
  hold: TimeHold,
  stamp: () => void,
): Promise<EncodedText> {
  let text: RecordText;
  try {
    text = await readRecord(record as JsonObject, slices, hold, stamp);
  } finally {
    hold.release();
  }
  slices.isUninterrupted = false;
  return completeText(record, text, slices);
}

/** Serializes a record synchronously in parts, which is much faster than building the whole text. */
export function streamRecord(record: object, onPart: (part: Uint8Array) => void): void {
  const checksum = new TextChecksum();
  const part = new TextBuilder(2 * STREAM_PART_BYTES);
  const passOn = () => {
    checksum.add(part.bytes);
    onPart(part.bytes);
    part.length = 0;
  };
  const add = (text: string) => {
    part.add(text);
    if (part.length >= STREAM_PART_BYTES) passOn();
  };
  const rosters = findRosters(record as JsonObject);
  let separator = '{';
  for (const key of listSections(record as JsonObject)) {
    add(`${separator}${JSON.stringify(key)}:`);
    separator = ',';
    for (const piece of writePieces((record as JsonObject)[key], rosters)) {
      if (piece !== null) add(piece);
      else for (const person of writePieces(rosters)) add(person!);
    }
  }
  passOn();
  part.add(checksum.finish(record));
  onPart(part.bytes);
}
