const VERSION_ID = /^\d{8}-\d{6}-\d{3}(?:-\d{1,3})?$/;
const MAX_PER_MILLISECOND = 999;

/** Valid ids sort chronologically as strings. */
export function isVersionId(value: unknown): value is string {
  return typeof value === "string" && VERSION_ID.test(value);
}

/** Returns the UTC time in the form "20261102-153012-045", with a numeric suffix if that id is taken. */
export function versionId(time: number, taken: ReadonlySet<string>): string {
  const digits = new Date(time).toISOString().replace(/\D/g, "");
  const id = `${digits.slice(0, 8)}-${digits.slice(8, 14)}-${digits.slice(14, 17)}`;
  if (!taken.has(id)) return id;
  for (let number = 2; number <= MAX_PER_MILLISECOND; number++) {
    if (!taken.has(`${id}-${number}`)) return `${id}-${number}`;
  }
  throw new Error("Too many versions at once");
}
