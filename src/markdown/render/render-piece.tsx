import { isMarkdownTooComplex } from "@shared/values/markdown-complexity";
import { CodeBlock } from "../code/code-block";
import { Formula } from "../components/formula";
import type { Piece } from "../source/cut-pieces";
import { isNestedTooDeep } from "../source/nesting";
import { parsePiece } from "../source/parse-piece";
import { readFence } from "../source/read-fence";
import { type RenderedBlock, renderBlocks } from "./render-blocks";

/**
 * Renders a piece from `source`, which is its text after any streaming repair. Fenced code skips the parser, unless its
 * language contains an escape.
 */
export function renderPiece(piece: Piece, source: string, definitions: string): readonly RenderedBlock[] {
  if (source.trim() === "") return [];
  const key = String(piece.start);
  if (piece.kind === "code" || piece.kind === "formula") {
    const { language, content, isClosed } = readFence(source);
    if (piece.kind === "formula" || language === "math") {
      if (isClosed) return [{ kind: "block", element: <Formula key={key} tex={content} isDisplay /> }];
    } else if (!/[\\&]/.test(language)) {
      return [{ kind: "block", element: <CodeBlock key={key} code={content} language={language} /> }];
    }
  }
  const parsed = isMarkdownTooComplex(source) ? undefined : parsePiece(piece, source, definitions);
  return parsed && !isNestedTooDeep(parsed.nodes) ? renderBlocks(parsed, key) : renderAsText(piece, source);
}

export function renderAsText(piece: Piece, source: string): readonly RenderedBlock[] {
  const key = String(piece.start);
  const element = (
    <p key={key} className="whitespace-pre-wrap break-words">
      {source}
    </p>
  );
  return [{ kind: "block", element }];
}
