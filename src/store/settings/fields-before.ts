/** The previous values of a rejected patch's fields, except those that have been changed again since. */
export function fieldsBefore<Patch extends object>(
  before: object,
  patch: Patch,
  isStillShown: (name: string) => boolean,
): Partial<Patch> {
  const names = Object.keys(patch).filter(isStillShown);
  return Object.fromEntries(names.map((name) => [name, Reflect.get(before, name)])) as Partial<Patch>;
}
