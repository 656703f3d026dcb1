/**
 * The new value, built from parts of the old one wherever they say the same. Records arrive whole; without this, each
 * would have everything drawn again that shows a part of it.
 */
export function keepUnchanged<Value>(known: unknown, value: Value): Value;
export function keepUnchanged(known: unknown, value: unknown): unknown {
  if (Object.is(known, value)) return known;
  if (Array.isArray(known) && Array.isArray(value)) {
    const items = value.map((item, index) => keepUnchanged(known[index], item));
    return hasSameParts(known, items) ? known : items;
  }
  if (isPlainRecord(known) && isPlainRecord(value)) {
    const fields = Object.fromEntries(
      Object.entries(value).map(([name, field]) => [name, keepUnchanged(known[name], field)]),
    );
    return hasSameParts(known, fields) ? known : fields;
  }
  return value;
}

/** Whether both are the same, or lists or plain records of the very same parts. */
export function hasSameParts(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, index) => Object.is(item, other[index]));
  }
  if (!isPlainRecord(one) || !isPlainRecord(other)) return false;
  const names = Object.keys(one);
  return (
    names.length === Object.keys(other).length &&
    names.every((name) => Object.hasOwn(other, name) && Object.is(one[name], other[name]))
  );
}

function isPlainRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null && Object.getPrototypeOf(value) === Object.prototype;
}
