import type { Nodes, RootContent } from "mdast";
import type { Piece } from "./cut-pieces";
import { parseMarkdown } from "./parse-markdown";
import { prepareMarkdownSource } from "./prepare-markdown-source";

export interface ParsedPiece {
  readonly nodes: readonly RootContent[];
  /** Where reference-style links lead, by their identifiers. */
  readonly addresses: ReadonlyMap<string, string>;
  /** The text that the nodes' positions count in. */
  readonly text: string;
  /** Where a picture's "!" stands in the whole text. */
  readonly imageOffset: (image: Nodes) => number;
}

/**
 * Parses a piece with the definitions that its links and footnotes may need. `source` is what is to be shown of it: while
 * it grows, its end differs from what is written.
 */
export function parsePiece(piece: Piece, source: string, definitions: string): ParsedPiece {
  // In front, where nothing that the piece leaves open can take them in.
  const head = piece.kind === "rows" ? piece.tableHead : definitions && `${definitions}\n\n`;
  const text = head + (piece.kind === "rows" ? source : prepareMarkdownSource(source));
  const nodes = parseMarkdown(text);
  const addresses = new Map(
    nodes.flatMap((node) => (node.type === "definition" ? [[node.identifier, node.url] as const] : [])),
  );
  return {
    nodes: piece.kind === "rows" ? nodes : nodes.filter(({ position }) => (position?.start.offset ?? 0) >= head.length),
    addresses,
    text,
    imageOffset: (image) => {
      const imagesBefore = imageStarts(text.slice(head.length, image.position?.start.offset)).length;
      return piece.start + (imageStarts(piece.source)[imagesBefore] ?? 0);
    },
  };
}

/** Preparing a text moves its pictures, but never changes their number or order. */
function imageStarts(text: string): number[] {
  return [...text.matchAll(/!\[/g)].map(({ index }) => index);
}
