/**
 * Reconstructs a file's text before an agent's edit from the tool input and the text after it. Undefined if ambiguous.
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
