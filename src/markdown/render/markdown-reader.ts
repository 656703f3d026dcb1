import type { ReactNode } from "react";
import { createBoundedCache } from "@/lib/cache/bounded-cache";
import { createPieceCutter, type Piece } from "../source/cut-pieces";
import { awaitedDefinitions } from "../streaming/awaited-definitions";
import { closeStreamingBlocks, withoutHalfFence } from "../streaming/close-streaming-blocks";
import { type DrawnBlock, joinParts } from "./draw-blocks";
import { drawPiece } from "./draw-piece";

/** Draws a text. Given the same text grown longer, it draws what has changed and gives back the rest as it was. */
export type MarkdownReader = (text: string, isGrowing: boolean) => readonly ReactNode[];

interface DrawnPiece {
  readonly piece: Piece;
  /** What is shown of the piece, and the definitions that it was read with. */
  readonly source: string;
  readonly definitions: string;
  readonly blocks: readonly DrawnBlock[];
  /** The definitions of the whole text then; undefined when no more could come. */
  readonly growingWith: string | undefined;
}

interface JoinedBlock {
  readonly parts: readonly DrawnBlock[];
  readonly element: ReactNode;
}

/** Whole texts, drawn once for every place and time that they are shown in. */
const drawnTexts = createBoundedCache<readonly ReactNode[]>({ entries: 800 });

export function createMarkdownReader(): MarkdownReader {
  const cut = createPieceCutter();
  let drawn: readonly DrawnPiece[] = [];
  let joined: readonly JoinedBlock[] = [];

  return (text, isGrowing) => {
    const known = isGrowing ? undefined : drawnTexts.get(text);
    if (known) return known;
    const { pieces, definitions } = cut(text);
    const growingWith = isGrowing ? definitions : undefined;
    drawn = pieces.map((piece, index) => {
      const before = drawn[index];
      if (before?.piece === piece && before.growingWith === growingWith) return before;
      const source = isGrowing && index === pieces.length - 1 ? growingSource(piece) : piece.source;
      const used = neededDefinitions(piece, definitions, isGrowing);
      const isSame = before?.piece.start === piece.start && before.source === source && before.definitions === used;
      const blocks = isSame ? before.blocks : drawPiece(piece, source, used);
      return { piece, source, definitions: used, blocks, growingWith };
    });
    joined = joinBlocks(drawn, joined);
    const elements = joined.map(({ element }) => element);
    if (!isGrowing) drawnTexts.set(text, elements);
    return elements;
  };
}

function growingSource(piece: Piece): string {
  if (piece.kind === "code") return withoutHalfFence(piece.source);
  return closeStreamingBlocks(piece.source, piece.kind === "rows" ? piece.tableHead : "");
}

function neededDefinitions({ kind, source }: Piece, definitions: string, isGrowing: boolean): string {
  if (kind === "code" || kind === "formula" || !source.includes("[")) return "";
  return isGrowing ? awaitedDefinitions(source, definitions) : definitions;
}

function joinBlocks(pieces: readonly DrawnPiece[], before: readonly JoinedBlock[]): JoinedBlock[] {
  const groups: DrawnBlock[][] = [];
  for (const { piece, blocks } of pieces) {
    for (const [index, block] of blocks.entries()) {
      const last = groups.at(-1);
      if (last && index === 0 && goesOn(last[0], block, piece)) last.push(block);
      else groups.push([block]);
    }
  }
  return groups.map((parts, index) => {
    const known = before[index];
    const isSame = known?.parts.length === parts.length && parts.every((part, place) => part === known.parts[place]);
    return isSame ? known : { parts, element: joinParts(parts) };
  });
}

/** Whether a piece begins with more of the list or table that the one before ended with. */
function goesOn(before: DrawnBlock | undefined, block: DrawnBlock, piece: Piece): boolean {
  if (block.kind === "list") return before?.kind === "list" && before.mark === block.mark;
  return piece.kind === "rows" && block.kind === "table" && before?.kind === "table";
}
