import { type ComponentProps, useMemo } from "react";
import { classNames } from "./class-names";

const PIECE = 8000;
/** Estimated line length. It sizes the pieces that are not laid out yet, which keeps the scroll bar about right. */
const CHARACTERS_IN_A_LINE = 80;

export interface LongTextProps extends Omit<ComponentProps<"pre">, "children"> {
  readonly text: string;
}

/**
 * Plain text of any length, such as program output. It is split into pieces and the browser lays out only the visible
 * ones, so megabytes open instantly and can still be searched, selected and copied.
 */
export function LongText({ text, className, ...preProps }: LongTextProps) {
  const pieces = useMemo(() => splitIntoPieces(text), [text]);
  return (
    <pre
      dir="ltr"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
      tabIndex={0}
      className={classNames("whitespace-pre-wrap font-mono [overflow-wrap:anywhere]", className)}
      {...preProps}
    >
      {pieces.length < 2
        ? text
        : pieces.map((piece, index) => (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: pieces are identified by position
              key={index}
              className="block [content-visibility:auto]"
              style={{ containIntrinsicBlockSize: `auto ${estimatedLineCount(piece)}lh` }}
            >
              {piece}
            </span>
          ))}
    </pre>
  );
}

/** Splits text into pieces at line ends, or within a line that is longer than a piece. */
function splitIntoPieces(text: string): readonly string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length; ) {
    const piece = text.slice(start, start + PIECE);
    const isLast = start + PIECE >= text.length;
    const end = isLast ? piece.length : piece.lastIndexOf("\n") + 1 || piece.length;
    pieces.push(piece.slice(0, end));
    start += end;
  }
  return pieces;
}

function estimatedLineCount(piece: string): number {
  let lines = 1;
  for (let at = piece.indexOf("\n"); at >= 0; at = piece.indexOf("\n", at + 1)) lines++;
  return Math.max(lines, Math.ceil(piece.length / CHARACTERS_IN_A_LINE));
}
