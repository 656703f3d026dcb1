/** Moves a key by an offset. Returns the same list if the key is missing or would leave the list. */

export function moveInList<Key>(keys: readonly Key[], key: Key, offset: number): readonly Key[] {
  const index = keys.indexOf(key);
  const target = index + offset;
  if (index < 0 || target < 0 || target >= keys.length) return keys;
  return keys.toSpliced(index, 1).toSpliced(target, 0, key);
}

export type Place = "before" | "after";

export function moveBeside<Key>(keys: readonly Key[], key: Key, target: Key, place: Place): readonly Key[] {
  if (key === target || !keys.includes(key) || !keys.includes(target)) return keys;
  const others = keys.filter((other) => other !== key);
  return others.toSpliced(others.indexOf(target) + (place === "after" ? 1 : 0), 0, key);
}

export function sameOrder<Key>(one: readonly Key[], other: readonly Key[]): boolean {
  return one.length === other.length && one.every((key, index) => key === other[index]);
}
