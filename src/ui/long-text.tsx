import { type ComponentProps, useMemo } from "react";
import { classNames } from "./class-names";

const PIECE = 8000;
/** An estimate that keeps the scroll bar about right before a piece is laid out. */
const CHARACTERS_IN_A_LINE = 80;

export interface LongTextProps extends Omit<ComponentProps<"pre">, "children"> {
  readonly text: string;
}

/**
 * Plain text of any length, such as program output. It is split into pieces and the browser lays out only the visible
 * ones, so megabytes open instantly and can still be searched, selected and copied.
 */
export function LongText({ text, className, ...preProps }: LongTextProps) {
  const pieces = useMemo(() => cutText(text), [text]);
  return (
    <pre
      dir="ltr"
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
              style={{ containIntrinsicBlockSize: `auto ${heightOf(piece)}lh` }}
            >
              {piece}
            </span>
          ))}
    </pre>
  );
}

/** Splits at line ends, unless a single line is longer than a piece. */
function cutText(text: string): readonly string[] {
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

function heightOf(piece: string): number {
  let lines = 1;
  for (let at = piece.indexOf("\n"); at >= 0; at = piece.indexOf("\n", at + 1)) lines++;
  return Math.max(lines, Math.ceil(piece.length / CHARACTERS_IN_A_LINE));
}
