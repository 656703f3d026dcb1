/** The end of the inline code span that starts at `position`, or undefined if it is not closed. */
export function codeSpanEnd(text: string, position: number): number | undefined {
  if (text[position] !== "`") return undefined;
  const length = backtickRun(text, position);
  let next = text.indexOf("`", position + length);
  while (next >= 0) {
    const closing = backtickRun(text, next);
    if (closing === length) return next + closing;
    next = text.indexOf("`", next + closing);
  }
  return undefined;
}

/** The number of backticks in a row at `position`. */
export function backtickRun(text: string, position: number): number {
  let end = position;
  while (text[end] === "`") end += 1;
  return end - position;
}
