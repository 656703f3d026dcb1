import type { RootContent } from "mdast";
import type { Piece } from "./cut-pieces";
import { linkAddressesIn } from "./definitions";
import { parseMarkdown } from "./parse-markdown";
import { prepareMarkdownSource } from "./prepare-markdown-source";

export interface ParsedPiece {
  readonly nodes: readonly RootContent[];
  /** The URLs of reference-style links, by identifier. */
  readonly addresses: ReadonlyMap<string, string>;
  /** The text that the nodes' offsets refer to. */
  readonly text: string;
}

/**
 * Parses a piece together with the definitions that its links and footnotes may need. `source` is the piece's text
 * after any streaming repair.
 */
export function parsePiece(piece: Piece, source: string, definitions: string): ParsedPiece {
  // Definitions go first, so that an unclosed block cannot swallow them. The thematic break (`***`) ends the last
  // footnote definition, which would otherwise absorb the piece.
  const head = definitions && `${definitions}\n\n***\n\n`;
  const text = head + prepareMarkdownSource(piece.kind === "rows" ? piece.tableHead + source : source);
  const nodes = parseMarkdown(text);
  return {
    nodes: nodes.filter(({ position }) => (position?.start.offset ?? 0) >= head.length),
    addresses: linkAddressesIn(nodes),
    text,
  };
}
