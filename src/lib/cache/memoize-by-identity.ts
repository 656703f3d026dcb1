/** Memoises a function of an immutable record by the record's identity. */
export function memoizeByIdentity<Subject extends object, Value>(
  read: (subject: Subject) => Value,
): (subject: Subject) => Value {
  const known = new WeakMap<Subject, { readonly value: Value }>();
  return (subject) => {
    const entry = known.get(subject) ?? { value: read(subject) };
    known.set(subject, entry);
    return entry.value;
  };
}
