/**
 * Returns a function that takes the next piece of a text and returns the lines that it completes. An unfinished line is
 * kept in pieces, because joining and searching it again for each new piece would take quadratic time.
 *
 * Unlike `node:readline`, it does not break lines at U+2028, which JSON may contain.
 */
export function lineSplitter(): (text: string) => readonly string[] {
  let unfinished: string[] = [];
  return (text) => {
    const [end = "", ...starts] = text.split("\n");
    unfinished.push(end);
    return starts.map((start) => {
      const line = unfinished.join("");
      unfinished = [start];
      return line.endsWith("\r") ? line.slice(0, -1) : line;
    });
  };
}
