/**
 * The new value, built from parts of the old one wherever they say the same. Records arrive whole; without this, each
 * would have everything drawn again that shows a part of it.
 */
export function keepUnchanged<Value>(known: unknown, value: Value): Value;
export function keepUnchanged(known: unknown, value: unknown): unknown {
  if (saysTheSame(known, value)) return known;
  if (Array.isArray(known) && Array.isArray(value)) {
    return value.map((item, index) => keepUnchanged(known[index], item));
  }
  if (isPlainRecord(known) && isPlainRecord(value)) {
    const fields = Object.entries(value).map(([name, field]) => [name, keepUnchanged(known[name], field)]);
    return Object.fromEntries(fields);
  }
  return value;
}

/** Whether both are the same, or lists or plain records of the same parts. */
export function hasSameParts(one: unknown, other: unknown, isSame = Object.is): boolean {
  if (Object.is(one, other)) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, index) => isSame(item, other[index]));
  }
  if (!isPlainRecord(one) || !isPlainRecord(other)) return false;
  const names = Object.keys(one);
  return (
    names.length === Object.keys(other).length &&
    names.every((name) => Object.hasOwn(other, name) && isSame(one[name], other[name]))
  );
}

function saysTheSame(one: unknown, other: unknown): boolean {
  return hasSameParts(one, other, saysTheSame);
}

function isPlainRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null && Object.getPrototypeOf(value) === Object.prototype;
}
