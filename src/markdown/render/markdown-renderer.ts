import { separateNestedFences } from "@shared/markdown/nested-fences";
import { isMarkdownTooComplex } from "@shared/values/markdown-complexity";
import type { ReactNode } from "react";
import { createBoundedCache } from "@/lib/cache/bounded-cache";
import { type CutText, createPieceCutter, type Piece } from "../source/cut-pieces";
import { type Definitions, definitionsFor } from "../source/definitions";
import { countCostlyMarks } from "../source/nesting";
import { closeStreamingBlocks, withoutIncompleteFence } from "../streaming/close-streaming-blocks";
import { joinParts, type RenderedBlock } from "./render-blocks";
import { renderAsText, renderPiece } from "./render-piece";

/**
 * Renders Markdown incrementally: when the text has grown since the last call, unchanged blocks keep their elements.
 */
export type MarkdownRenderer = (text: string, isGrowing: boolean) => readonly ReactNode[];

interface RenderedPiece {
  readonly piece: Piece;
  /** The source and the definitions that the piece was rendered from. */
  readonly source: string;
  readonly definitions: string;
  readonly blocks: readonly RenderedBlock[];
  /** The result of `countCostlyMarks` for the text up to the end of this piece. */
  readonly costlyMarks: number;
  /** If the text was still growing: all of its definitions at that time. Undefined if the text was complete. */
  readonly growingWith: Definitions | undefined;
}

interface JoinedBlock {
  readonly parts: readonly RenderedBlock[];
  readonly element: ReactNode;
}

const MARKDOWN_FENCE_PATTERN = /^[ \t>]*`{3,}(?:markdown|mdx?)\s/im;

/** What follows this many costly marks stays plain text, so that a hostile message cannot freeze the app. */
const MAX_COSTLY_MARKS = 3000;

const MARKDOWN_CACHE_LIMIT = 800;
/** The elements of complete texts, shared by all messages and across remounts. */
const renderCache = createBoundedCache<readonly ReactNode[]>({ entries: MARKDOWN_CACHE_LIMIT });

export function createMarkdownRenderer(): MarkdownRenderer {
  const cut = createPieceCutter();
  let rendered: readonly RenderedPiece[] = [];
  let joined: readonly JoinedBlock[] = [];
  let hasNestedFences = false;

  /** Looks for nested fences only in new pieces, because most texts have none. */
  function cutBlocks(text: string, isGrowing: boolean): CutText {
    if (!hasNestedFences) {
      const found = cut(text);
      hasNestedFences = found.pieces.some(
        (piece, index) => piece !== rendered[index]?.piece && mayHaveNestedFences(piece),
      );
      if (!hasNestedFences) return found;
    }
    return cut(separateNestedFences(text, isGrowing));
  }

  return (text, isGrowing) => {
    const known = isGrowing ? undefined : renderCache.get(text);
    if (known) return known;
    const { pieces, definitions } = cutBlocks(text, isGrowing);
    const growingWith = isGrowing ? definitions : undefined;
    let costlyMarks = 0;
    rendered = pieces.map((piece, index) => {
      const before = rendered[index];
      costlyMarks = before?.piece === piece ? before.costlyMarks : costlyMarks + costOf(piece);
      if (before?.piece === piece && before.growingWith === growingWith) return before;
      const source = isGrowing && index === pieces.length - 1 ? growingSource(piece) : piece.source;
      const used = neededDefinitions(piece, definitions, isGrowing);
      const isSame = before?.piece.start === piece.start && before.source === source && before.definitions === used;
      const render = costlyMarks > MAX_COSTLY_MARKS ? renderAsText : renderPiece;
      const blocks = isSame ? before.blocks : render(piece, source, used);
      return { piece, source, definitions: used, blocks, costlyMarks, growingWith };
    });
    joined = joinBlocks(rendered, joined, isGrowing);
    const elements = joined.map(({ element }) => element);
    if (!isGrowing) renderCache.set(text, elements);
    return elements;
  };
}

/**
 * Whether a piece may have code blocks inside another one. In a list, only a Markdown block counts as the outer one,
 * because ordinary lists often have several code blocks.
 */
function mayHaveNestedFences({ kind, source }: Piece): boolean {
  return (kind === "code" && /\n(?:[ \t]+`{3}|`{3,}\w)/.test(source)) || MARKDOWN_FENCE_PATTERN.test(source);
}

function costOf({ kind, source }: Piece): number {
  return kind === "code" ? 1 : countCostlyMarks(source);
}

function growingSource(piece: Piece): string {
  if (piece.kind === "code") return withoutIncompleteFence(piece.source);
  if (isMarkdownTooComplex(piece.source)) return piece.source;
  return closeStreamingBlocks(piece.source, piece.kind === "rows" ? piece.tableHead : "");
}

function neededDefinitions({ kind, source }: Piece, definitions: Definitions, isGrowing: boolean): string {
  if (kind === "code" || kind === "formula" || !source.includes("[")) return "";
  const used = definitionsFor(source, definitions);
  return isGrowing ? placeholderDefinitions(source, used) : used;
}

function joinBlocks(
  pieces: readonly RenderedPiece[],
  before: readonly JoinedBlock[],
  isGrowing: boolean,
): JoinedBlock[] {
  const groups: RenderedBlock[][] = [];
  for (const { piece, blocks } of pieces) {
    for (const [index, block] of blocks.entries()) {
      const last = groups.at(-1);
      if (last && index === 0 && continuesBlock(last.at(-1), block, piece)) last.push(block);
      else groups.push([block]);
    }
  }
  const growing = isGrowing ? groups.pop() : undefined;
  if (growing) groups.push(withoutNewestRows(growing));
  return groups.map((parts, index) => {
    const known = before[index];
    const isSame = known?.parts.length === parts.length && parts.every((part, place) => part === known.parts[place]);
    return isSame ? known : { parts, element: joinParts(parts) };
  });
}

/**
 * Holds back the newest rows of a long table until an eighth more have arrived, because the browser lays out the whole
 * table again for each change.
 */
function withoutNewestRows(parts: RenderedBlock[]): RenderedBlock[] {
  const finished = parts.length - 1; // the last part may still grow
  if (parts[0]?.kind !== "table" || finished < 16) return parts;
  const step = 2 ** Math.floor(Math.log2(finished / 8));
  return parts.slice(0, finished - (finished % step));
}

/** Whether a piece's first block continues the list or table that ended the previous piece. */
function continuesBlock(before: RenderedBlock | undefined, block: RenderedBlock, piece: Piece): boolean {
  if (block.kind === "list") {
    // A list that counts from 1 again is a new one, unless all items are written as "1.".
    const isRestart = before?.kind === "list" && block.firstNumber === 1 && before.lastNumber > 1;
    return before?.kind === "list" && before.mark === block.mark && !isRestart;
  }
  return piece.kind === "rows" && block.kind === "table" && before?.kind === "table";
}

/**
 * Adds placeholder definitions for `[text][label]` links and `[^1]` footnotes. While streaming, the real ones have not
 * arrived yet, and the raw brackets would show.
 */
function placeholderDefinitions(source: string, definitions: string): string {
  // The link text may be an image, with its own brackets. Brackets directly after a word ("m[i][j]") are not a link.
  const linked = /(?<=(?<!\w)(?=\[[^[\]]*\p{L})\[[^[\]]*\]|[\])]\])\[([^[\]^]+)\]/gu;
  const links = [...source.matchAll(linked)].map(([, label]) => `[${label}]: <>`);
  const footnotes = [...source.matchAll(/\[\^[^[\]\s]+\](?!:)/g)].map(([mark]) => `${mark}: …`);
  // The real definitions come first, because the first definition of a label wins.
  return [definitions, ...new Set([...links, ...footnotes])].join("\n\n");
}
