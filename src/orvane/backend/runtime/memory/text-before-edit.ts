/**
 * The text of a file before the agent edited it, worked out from the edit and the text after it. Nothing where that
 * cannot be told for sure.
 */
export function textBeforeEdit(
  tool: string,
  input: Readonly<Record<string, unknown>>,
  after: string,
): string | undefined {
  const { oldString, newString, replaceAll } = input;
  if (tool !== "edit" || replaceAll === true) return undefined;
  if (typeof oldString !== "string" || typeof newString !== "string" || !oldString || !newString) return undefined;
  const [start, end, ...more] = after.split(newString);
  return start === undefined || end === undefined || more.length > 0 ? undefined : start + oldString + end;
}
