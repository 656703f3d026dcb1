/** What a rename comes to: the new name without blanks around it, or nothing when it is empty or still the old one. */
export function changedName(oldName: string, typed: string): string | undefined {
  const name = typed.trim();
  return name === "" || name === oldName ? undefined : name;
}
