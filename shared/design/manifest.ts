import { clamp } from "../values/clamp";
import { isRecord } from "../values/is-record";
import { parseJson } from "../values/parse-json";
import { isDesignId, MODE_NAME } from "./ids";
import { MAX_ARTBOARDS, MAX_GUIDES, MAX_PAGES, MAX_POSITION, MAX_SIDE } from "./limits";
import { safeStyleValue } from "./style";
import type {
  DesignArtboard,
  DesignGridBands,
  DesignGuides,
  DesignLayoutGrid,
  DesignManifest,
  DesignPage,
} from "./types";
import {
  arrayOrEmpty,
  formatJson,
  isFiniteNumber,
  matchingText,
  normalizeName,
  omitUndefined,
  type RawRecord,
  roundTo,
  undefinedIfEmpty,
} from "./values";

export const FORMAT_VERSION = 2;
export const DEFAULT_BOARD_SIZE = { width: 1440, height: 900 } as const;
export const UNTITLED_DESIGN = "Untitled design";

const BOARD_GAP = 80;

type Identified = RawRecord & { readonly id: string };

export function parseManifest(text: string): DesignManifest {
  return normalizeManifest(parseJson(text, "design.json is not valid JSON"));
}

/** Normalises the manifest and returns the text of `design.json`. */
export function serializeManifest(manifest: unknown): string {
  return formatJson(normalizeManifest(manifest));
}

/** Drops invalid and repeated pages and boards. Throws only if no page is left. */
export function normalizeManifest(raw: unknown): DesignManifest {
  const manifest = isRecord(raw) ? raw : {};
  const boardIds = new Set<string>();
  const pages = claimEntries(arrayOrEmpty(manifest.pages).slice(0, MAX_PAGES), new Set(), MAX_PAGES).map((page) =>
    normalizePage(page, boardIds),
  );
  if (pages.length === 0) throw new Error("design.json has no pages");
  return { version: FORMAT_VERSION, name: normalizeName(manifest.name, UNTITLED_DESIGN), pages };
}

/** Returns the boards of all pages, in order. */
export function allArtboards(manifest: DesignManifest): DesignArtboard[] {
  return manifest.pages.flatMap((page) => page.artboards);
}

/**
 * Returns a position for a new board: to the right of all others, aligned with the topmost one. If the page has no room
 * there, the board goes below the others.
 */
export function nextArtboardPosition(
  { artboards }: Pick<DesignPage, "artboards">,
  gap = BOARD_GAP,
): { x: number; y: number } {
  if (artboards.length === 0) return { x: 0, y: 0 };
  const left = Math.min(...artboards.map((board) => board.x));
  const top = Math.min(...artboards.map((board) => board.y));
  const right = Math.max(...artboards.map((board) => board.x + board.width)) + gap;
  const bottom = Math.max(...artboards.map((board) => board.y + board.height)) + gap;
  return right <= MAX_POSITION ? { x: right, y: top } : { x: left, y: bottom };
}

function normalizeLayoutGrid(raw: unknown): DesignLayoutGrid | undefined {
  if (!isRecord(raw)) return undefined;
  const square = clampedInteger(raw.square, 2, 1000);
  return undefinedIfEmpty(
    omitUndefined({ columns: normalizeBands(raw.columns), rows: normalizeBands(raw.rows), square }),
  );
}

function normalizeGuides(raw: unknown): DesignGuides | undefined {
  if (!isRecord(raw)) return undefined;
  const guides = { x: guideOffsets(raw.x), y: guideOffsets(raw.y) };
  return guides.x.length + guides.y.length > 0 ? guides : undefined;
}

function normalizePage(raw: Identified, boardIds: Set<string>): DesignPage {
  const artboards = claimEntries(arrayOrEmpty(raw.artboards), boardIds, MAX_ARTBOARDS).map(normalizeBoardEntry);
  return omitUndefined({
    id: raw.id,
    name: normalizeName(raw.name, raw.id),
    artboards,
    background: safeStyleValue(raw.background),
    start: artboards.find((board) => board.id === raw.start)?.id,
  });
}

function normalizeBoardEntry(raw: Identified): DesignArtboard {
  return omitUndefined({
    id: raw.id,
    name: normalizeName(raw.name, raw.id),
    x: clampedInteger(raw.x, -MAX_POSITION, MAX_POSITION) ?? 0,
    y: clampedInteger(raw.y, -MAX_POSITION, MAX_POSITION) ?? 0,
    width: clampedInteger(raw.width, 1, MAX_SIDE) ?? DEFAULT_BOARD_SIZE.width,
    height: clampedInteger(raw.height, 1, MAX_SIDE) ?? DEFAULT_BOARD_SIZE.height,
    layoutGrid: normalizeLayoutGrid(raw.layoutGrid),
    guides: normalizeGuides(raw.guides),
    mode: matchingText(MODE_NAME, raw.mode),
  });
}

/**
 * Keeps the entries whose valid id is not yet in `taken`, and adds those ids to `taken`. Stops when `taken` contains
 * `limit` ids.
 */
function claimEntries(entries: readonly unknown[], taken: Set<string>, limit: number): Identified[] {
  return entries.filter(isRecord).flatMap((entry) => {
    const { id } = entry;
    if (!isDesignId(id) || taken.has(id) || taken.size >= limit) return [];
    taken.add(id);
    return [{ ...entry, id }];
  });
}

function normalizeBands(raw: unknown): DesignGridBands | undefined {
  if (!isRecord(raw)) return undefined;
  return {
    count: clampedInteger(raw.count, 1, 100) ?? 12,
    gutter: clampedInteger(raw.gutter, 0, MAX_SIDE) ?? 20,
    margin: clampedInteger(raw.margin, 0, MAX_SIDE) ?? 0,
  };
}

function guideOffsets(raw: unknown): number[] {
  const offsets = new Set(arrayOrEmpty(raw).flatMap((offset) => clampedInteger(offset, -MAX_SIDE, MAX_SIDE) ?? []));
  return [...offsets].slice(0, MAX_GUIDES).sort((a, b) => a - b);
}

/** Rounds a number to an integer within the bounds; undefined for any other value. */
function clampedInteger(raw: unknown, min: number, max: number): number | undefined {
  return isFiniteNumber(raw) ? clamp(roundTo(raw, 0), min, max) : undefined;
}
