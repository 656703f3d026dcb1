import { isDeepEqual, isPlainObject } from "@shared/values/deep-equal";

/**
 * Structural sharing: returns `value`, but reuses each part of `known` that is deeply equal. Updates contain whole
 * records, so without this each one would re-render all components that select a part of the record.
 */
export function reuseUnchanged<Value>(known: unknown, value: Value): Value;
export function reuseUnchanged(known: unknown, value: unknown): unknown {
  if (isDeepEqual(known, value)) return known;
  if (Array.isArray(known) && Array.isArray(value)) {
    return value.map((item, index) => reuseUnchanged(known[index], item));
  }
  if (isPlainObject(known) && isPlainObject(value)) {
    const fields = Object.entries(value).map(([name, field]) => [name, reuseUnchanged(known[name], field)]);
    return Object.fromEntries(fields);
  }
  return value;
}

/** Shallow equality for arrays and plain objects, comparing their members with `isSame`. */
export function isShallowEqual(one: unknown, other: unknown, isSame = Object.is): boolean {
  if (Object.is(one, other)) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, index) => isSame(item, other[index]));
  }
  if (!isPlainObject(one) || !isPlainObject(other)) return false;
  const names = Object.keys(one);
  return (
    names.length === Object.keys(other).length &&
    names.every((name) => Object.hasOwn(other, name) && isSame(one[name], other[name]))
  );
}
