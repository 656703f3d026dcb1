import { capitalize } from "@shared/values/capitalize";
import { isRecord } from "@shared/values/is-record";
import type { JsonRecord } from "@/lib/tools/json-text";

export type Scalar = string | number | boolean | null | undefined;

/** The layout chosen for a JSON value. */
export type ValueShape =
  | { readonly kind: "scalar"; readonly value: Scalar }
  | { readonly kind: "chips"; readonly values: readonly Scalar[] }
  | { readonly kind: "table"; readonly columns: readonly string[]; readonly rows: readonly JsonRecord[] }
  | { readonly kind: "cards"; readonly values: readonly unknown[] }
  /** An object whose only visible field is a list. */
  | { readonly kind: "list"; readonly name: string; readonly values: readonly unknown[] }
  | { readonly kind: "fields"; readonly fields: readonly (readonly [string, unknown])[] }
  /** A value that is nested too deeply or has no fields worth showing. */
  | { readonly kind: "omitted" };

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
const MAX_RECORD_DEPTH = 3;
/** The depth limit for lists nested in lists. Records have a lower limit. */
const MAX_LIST_DEPTH = 8;
const MAX_COLUMNS = 5;
/** Records with more fields are never shown as a table: checking every field of every record could take minutes. */
const MAX_ROW_FIELDS = 100;

export function shapeOf(value: unknown, depth: number): ValueShape {
  if (isScalar(value)) return { kind: "scalar", value };
  if (Array.isArray(value)) return shapeOfList(value, depth);
  const fields = isRecord(value) ? Object.entries(value).filter(isWorthShowing) : [];
  const [first] = fields;
  if (depth > MAX_RECORD_DEPTH || !first) return { kind: "omitted" };
  const [name, only] = first;
  return fields.length === 1 && Array.isArray(only) ? { kind: "list", name, values: only } : { kind: "fields", fields };
}

function shapeOfList(values: readonly unknown[], depth: number): ValueShape {
  if (values.every(isScalar)) return { kind: "chips", values };
  if (depth > MAX_LIST_DEPTH) return { kind: "omitted" };
  const rows = values.filter(isRecord);
  const names = Object.keys(rows[0] ?? {});
  const columns =
    names.length > MAX_ROW_FIELDS
      ? []
      : names.filter((name) => !isHiddenKey(name) && rows.every((row) => isScalar(row[name])));
  const isTable = rows.length > 1 && columns.length > 1 && columns.length <= MAX_COLUMNS;
  return isTable ? { kind: "table", columns, rows } : { kind: "cards", values };
}

function isScalar(value: unknown): value is Scalar {
  return typeof value !== "object" || value === null;
}

function isWorthShowing([key, value]: readonly [string, unknown]): boolean {
  return !isHiddenKey(key) && value !== undefined && value !== null && value !== "";
}

/** Whether a field is an id or other metadata that means nothing to the user. */
function isHiddenKey(key: string): boolean {
  return HIDDEN_RESULT_KEYS.has(key) || /^__|_id$|Id$/.test(key);
}

/** Turns "createdAt" into "Created At". */
export function humanizeKey(key: string): string {
  const words = key.replace(/[_-]+/g, " ").replace(/([a-z])(?=[A-Z])/g, "$1 ");
  return capitalize(words);
}
