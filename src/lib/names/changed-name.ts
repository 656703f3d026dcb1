/** The trimmed new name, or undefined if it is empty or unchanged. */
export function changedName(oldName: string, typed: string): string | undefined {
  const name = typed.trim();
  return name === "" || name === oldName ? undefined : name;
}
