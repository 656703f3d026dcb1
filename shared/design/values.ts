/* Functions that read untyped JSON values for the normalisers. */

const MAX_NAME = 120;

export type RawRecord = Readonly<Record<string, unknown>>;

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value);
}

export function arrayOrEmpty(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

export function optionOrUndefined<Option>(options: readonly Option[], value: unknown): Option | undefined {
  return options.find((option) => option === value);
}

export function matchingText(pattern: RegExp, value: unknown): string | undefined {
  return typeof value === "string" && pattern.test(value) ? value : undefined;
}

export function truncated(value: unknown, maxLength: number): string | undefined {
  return typeof value === "string" ? value.slice(0, maxLength) : undefined;
}

/** Normalises the name of a design, page, board or layer. */
export function normalizeName(value: unknown, fallback: string): string {
  return (typeof value === "string" && value.trim().slice(0, MAX_NAME)) || fallback;
}

export function roundTo(value: number, decimals = 2): number {
  const factor = 10 ** decimals;
  return Math.round(value * factor) / factor + 0; // Adding 0 turns -0 into 0.
}

export function omitUndefined<Members extends object>(record: Members): Members {
  const defined: Partial<Members> = {};
  for (const key in record) if (record[key] !== undefined) defined[key] = record[key];
  return defined as Members;
}

export function undefinedIfEmpty<Collection extends object>(collection: Collection): Collection | undefined {
  return Object.keys(collection).length > 0 ? collection : undefined;
}

/** Formats a design file with one member per line, so that it reads well in a diff. */
export function formatJson(value: unknown): string {
  return `${JSON.stringify(value, null, 2)}\n`;
}
