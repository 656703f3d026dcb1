import { type ComponentProps, useMemo } from "react";
import { classNames } from "./class-names";

const PIECE = 8000;
/** Only a guess, so that the scroll bar is about right before a piece is seen. */
const CHARACTERS_IN_A_LINE = 80;

export interface LongTextProps extends Omit<ComponentProps<"pre">, "children"> {
  readonly text: string;
}

/**
 * Plain text of any length, as output or input of a program. It stands in pieces, of which the browser lays out only
 * those that are seen, so megabytes open at once; all of it can still be found, marked and copied.
 */
export function LongText({ text, className, ...preProps }: LongTextProps) {
  const pieces = useMemo(() => cutText(text), [text]);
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
              // biome-ignore lint/suspicious/noArrayIndexKey: a piece is the text at its place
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

/** Pieces end with the end of a line, unless a single line is longer than a piece. */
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
