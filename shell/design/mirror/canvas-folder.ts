import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { isDesignId } from "@shared/design/ids";
import { allArtboards } from "@shared/design/manifest";
import type { DesignManifest } from "@shared/design/types";
import { arrayOrEmpty, formatJson, isFiniteNumber, omitUndefined } from "@shared/design/values";
import { ignoreCode } from "@shared/errors/ignore-code";
import { replaceFile } from "@shared/files/atomic-write";
import { clamp } from "@shared/values/clamp";
import { isRecord } from "@shared/values/is-record";
import { hasText, readBytes, readText } from "../design-files";
import { insideFolder } from "../design-paths";

/**
 * The folder, inside the user's design folder, where the code application's canvas and other agents read a design's
 * boards.
 */
const CANVAS_DIR = ".orvane/canvas/design";
export const PREVIEWS_DIR = "previews";
export const CANVAS_FILE = "canvas.json";

const MAX_FILE_BYTES = 16 * 1024 * 1024;
const MAX_ENTRIES = 48;
const PAGE_FILE = /^[\w.-]+\.html?$/i;
const BRIEF = `Mirrored live from Orvane Design. Edit it in Design or here: both stay in sync. Every artboard as it renders: ${PREVIEWS_DIR}/<id>.png (picture) and ${PREVIEWS_DIR}/<id>.txt (every layer's position, size, text and colour, and the problems found) in this folder.`;

const DEVICE_SIZES = {
  phone: { width: 390, height: 844 },
  tablet: { width: 834, height: 1112 },
  zoravar: { width: 1280, height: 800 },
} as const;

/** Reads and writes the files of a design's canvas folder. Does not follow symbolic links. */
export class CanvasFolder {
  readonly #root: string;

  constructor(root: string) {
    this.#root = root;
  }

  path(name: string): string {
    return join(this.#root, CANVAS_DIR, name);
  }

  /** Returns the names of all pages, including those written by other programs. */
  async listPages(): Promise<string[]> {
    await insideFolder(this.#root, this.path(CANVAS_FILE), { create: true });
    return (await readdir(this.path(""))).filter((name) => PAGE_FILE.test(name));
  }

  async read(name: string): Promise<string | undefined> {
    return readText(await insideFolder(this.#root, this.path(name)), MAX_FILE_BYTES);
  }

  async readBytes(name: string): Promise<Buffer | undefined> {
    return readBytes(await insideFolder(this.#root, this.path(name)), MAX_FILE_BYTES, `${name} is too large`);
  }

  async write(name: string, content: string | Uint8Array): Promise<void> {
    await replaceFile(await insideFolder(this.#root, this.path(name), { create: true }), content);
  }

  /**
   * Replaces a file only if its text is still `expected`. If `expected` is undefined, the file must still be missing.
   * Resolves to whether it was written.
   */
  async replace(name: string, expected: string | undefined, text: string): Promise<boolean> {
    const file = await insideFolder(this.#root, this.path(name), { create: true });
    return replaceFile(file, text, { mayReplace: () => hasText(file, MAX_FILE_BYTES, expected) });
  }

  async remove(name: string): Promise<void> {
    await rm(await insideFolder(this.#root, this.path(name)), { force: true });
  }

  /** The file's modification time in milliseconds; 0 if it is missing. */
  async writtenAt(name: string): Promise<number> {
    const file = await insideFolder(this.#root, this.path(name));
    return (await stat(file).catch(ignoreCode("ENOENT")))?.mtimeMs ?? 0;
  }
}

export function isPageFile(name: string): boolean {
  return PAGE_FILE.test(name);
}

/** Limits the side of a board to the range that the canvas supports. */
export function clampSide(length: number): number {
  return clamp(Math.round(length), 200, 4000);
}

function canvasDevice(width: number): keyof typeof DEVICE_SIZES {
  if (width <= 500) return "phone";
  return width <= 1000 ? "tablet" : "zoravar";
}

/**
 * Returns the text of `canvas.json`. Keeps the settings that code mode stored in the previous text, for boards that
 * still exist.
 */
export function canvasManifest(
  name: string,
  manifest: DesignManifest,
  readableIds: ReadonlySet<string>,
  previousText: string | undefined,
): string {
  const previous = parseRecord(previousText);
  const isBoard = (id: unknown) => typeof id === "string" && readableIds.has(id);
  const hasPages = manifest.pages.length > 1;
  const entries = manifest.pages.flatMap((page) =>
    page.artboards
      .filter(({ id }) => readableIds.has(id))
      .map((board) =>
        omitUndefined({
          id: board.id,
          title: board.name,
          file: pageFile(board.id),
          device: canvasDevice(board.width),
          width: clampSide(board.width),
          height: clampSide(board.height),
          group: hasPages ? page.name.slice(0, 60) : undefined,
        }),
      ),
  );
  return formatJson({
    title: name.slice(0, 120) || "Design",
    brief: BRIEF,
    artboards: entries.slice(0, MAX_ENTRIES),
    ...(isBoard(previous.picked) && { picked: previous.picked }),
    ...(Array.isArray(previous.starred) && { starred: previous.starred.filter(isBoard) }),
    ...(Array.isArray(previous.links) && {
      links: previous.links.filter((link) => isRecord(link) && isBoard(link.from) && isBoard(link.to)),
    }),
  });
}

export function pageFile(boardId: string): string {
  return `${boardId}.html`;
}

export interface PageEntry {
  /** The id of the board that the page belongs to; undefined if there is no such board. */
  readonly boardId: string | undefined;
  /** The id to use for a new board, unless it is invalid. */
  readonly id: string;
  readonly name: string;
  readonly width: number;
  readonly height: number;
}

/** Determines which board a page belongs to, from its file name and its entry in `canvas.json`. */
export function pageEntry(file: string, manifest: DesignManifest, canvasText: string | undefined): PageEntry {
  const entry = arrayOrEmpty(parseRecord(canvasText).artboards).find((item) => isRecord(item) && item.file === file);
  const { id, title, device, width, height } = isRecord(entry) ? entry : {};
  const stem = file.replace(/\.html?$/i, "");
  const ids = new Set(allArtboards(manifest).map((board) => board.id));
  const size = device === "phone" || device === "tablet" ? DEVICE_SIZES[device] : DEVICE_SIZES.zoravar;
  const name = typeof title === "string" && title.trim() ? title : stem;
  return {
    boardId: [stem, id].filter(isDesignId).find((candidate) => ids.has(candidate)),
    id: stem,
    name: name.trim().slice(0, 80),
    width: clampSide(isFiniteNumber(width) ? width : size.width),
    height: clampSide(isFiniteNumber(height) ? height : size.height),
  };
}

function parseRecord(text: string | undefined): Readonly<Record<string, unknown>> {
  try {
    const value: unknown = JSON.parse(text ?? "");
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}
