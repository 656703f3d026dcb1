/**
 * Returns the smallest whole-line edit that turns `before` into `after`. `oldString` is unique in `before` and
 * `newString` is unique in `after`, so the edit can also be reversed.
 */
export function changeBetween(before: string, after: string): { oldString: string; newString: string } {
  const old = before.split("\n");
  const fresh = after.split("\n");
  let start = 0;
  while (start < old.length && old[start] === fresh[start]) start += 1;
  let end = 0;
  while (end < old.length - start && end < fresh.length - start && old.at(-1 - end) === fresh.at(-1 - end)) end += 1;
  for (;;) {
    const oldString = old.slice(start, old.length - end).join("\n");
    const newString = fresh.slice(start, fresh.length - end).join("\n");
    const isWhole = start === 0 && end === 0;
    if (isWhole || (standsOnce(oldString, before) && standsOnce(newString, after))) return { oldString, newString };
    if (start > 0) start -= 1;
    else end -= 1;
  }
}

function standsOnce(part: string, text: string): boolean {
  return part !== "" && text.split(part).length === 2;
}
