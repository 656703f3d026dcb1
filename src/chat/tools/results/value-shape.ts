import { isJsonRecord, type JsonRecord } from "@/lib/tools/json-text";

export type Scalar = string | number | boolean | null | undefined;

/** How a JSON value is best read. */
export type ValueShape =
  | { readonly kind: "scalar"; readonly value: Scalar }
  | { readonly kind: "chips"; readonly values: readonly Scalar[] }
  | { readonly kind: "table"; readonly columns: readonly string[]; readonly rows: readonly JsonRecord[] }
  | { readonly kind: "cards"; readonly values: readonly unknown[] }
  /** An object that only wraps a list. */
  | { readonly kind: "list"; readonly name: string; readonly values: readonly unknown[] }
  | { readonly kind: "fields"; readonly fields: readonly (readonly [string, unknown])[] }
  /** Nothing that a person could use, or too far inside. */
  | { readonly kind: "passed over" };

const HIDDEN_RESULT_KEYS = new Set([
  "id",
  "outcome",
  "execution",
  "trace",
  "request_id",
  "requestid",
  "metadata",
  "raw",
]);
const DEEPEST_RECORD = 3;
/** Records end sooner; this ends lists of nothing but lists. */
const DEEPEST_LIST = 8;
const MOST_COLUMNS = 5;

export function shapeOf(value: unknown, depth: number): ValueShape {
  if (isScalar(value)) return { kind: "scalar", value };
  if (Array.isArray(value)) return shapeOfList(value, depth);
  const fields = isJsonRecord(value) ? Object.entries(value).filter(isWorthShowing) : [];
  const [first] = fields;
  if (depth > DEEPEST_RECORD || !first) return { kind: "passed over" };
  const [name, only] = first;
  return fields.length === 1 && Array.isArray(only) ? { kind: "list", name, values: only } : { kind: "fields", fields };
}

function shapeOfList(values: readonly unknown[], depth: number): ValueShape {
  if (values.every(isScalar)) return { kind: "chips", values };
  if (depth > DEEPEST_LIST) return { kind: "passed over" };
  const rows = values.filter(isJsonRecord);
  const columns = Object.keys(rows[0] ?? {}).filter(
    (key) => !isHiddenKey(key) && rows.every((row) => isScalar(row[key])),
  );
  const isTable = rows.length > 1 && columns.length > 1 && columns.length <= MOST_COLUMNS;
  return isTable ? { kind: "table", columns, rows } : { kind: "cards", values };
}

function isScalar(value: unknown): value is Scalar {
  return typeof value !== "object" || value === null;
}

function isWorthShowing([key, value]: readonly [string, unknown]): boolean {
  return !isHiddenKey(key) && value !== undefined && value !== null && value !== "";
}

/** Whether a field only means something to programs. */
function isHiddenKey(key: string): boolean {
  return HIDDEN_RESULT_KEYS.has(key) || /^__|_id$|Id$/.test(key);
}

/** "createdAt" reads "Created At". */
export function humanizeKey(key: string): string {
  const words = key.replace(/[_-]+/g, " ").replace(/([a-z])(?=[A-Z])/g, "$1 ");
  return words.charAt(0).toUpperCase() + words.slice(1);
}
