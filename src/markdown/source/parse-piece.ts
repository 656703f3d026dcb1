import type { RootContent } from "mdast";
import type { Piece } from "./cut-pieces";
import { parseMarkdown } from "./parse-markdown";
import { prepareMarkdownSource } from "./prepare-markdown-source";

export interface ParsedPiece {
  readonly nodes: readonly RootContent[];
  /** Where reference-style links lead, by their identifiers. */
  readonly addresses: ReadonlyMap<string, string>;
  /** The text that the nodes' positions count in. */
  readonly text: string;
}

/**
 * Parses a piece with the definitions that its links and footnotes may need. `source` is what is to be shown of it: while
 * it grows, its end differs from what is written.
 */
export function parsePiece(piece: Piece, source: string, definitions: string): ParsedPiece {
  // In front, where nothing that the piece leaves open can take them in, and behind a rule, so that they take in nothing.
  const head = definitions && `${definitions}\n\n***\n\n`;
  const text = head + prepareMarkdownSource(piece.kind === "rows" ? piece.tableHead + source : source);
  const nodes = parseMarkdown(text);
  const addresses = new Map(
    nodes.flatMap((node) => (node.type === "definition" ? [[node.identifier, node.url] as const] : [])),
  );
  return {
    nodes: nodes.filter(({ position }) => (position?.start.offset ?? 0) >= head.length),
    addresses,
    text,
  };
}
