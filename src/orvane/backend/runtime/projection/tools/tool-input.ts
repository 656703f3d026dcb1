import { isRecord } from "@shared/values/is-record";

/** A tool call's arguments. The agent may send anything, so each field is checked where it is read. */
export type ToolInput = Readonly<Record<string, unknown>>;

/** The value of the first named field that is a non-empty string. */
export function firstText(input: ToolInput, ...names: readonly string[]): string | undefined {
  return names.map((name) => input[name]).find((value): value is string => typeof value === "string" && value !== "");
}

/** A number or non-empty string as display text; undefined for anything else. */
export function shownValue(value: unknown): string | undefined {
  return typeof value === "number" || (typeof value === "string" && value !== "") ? String(value) : undefined;
}

/** Joins the non-empty strings in a list; undefined if there are none. */
export function joinedTexts(values: readonly unknown[], separator = " "): string | undefined {
  return values.filter((value) => typeof value === "string" && value !== "").join(separator) || undefined;
}

export function fieldsOf(value: unknown): ToolInput {
  return isRecord(value) ? { ...value } : {};
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}
