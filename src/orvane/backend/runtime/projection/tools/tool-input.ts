/** What a tool was called with. Fields are read one by one, since the agent may write anything there. */
export type ToolInput = Readonly<Record<string, unknown>>;

/** The first of these fields that holds words. */
export function firstText(input: ToolInput, ...names: readonly string[]): string | undefined {
  return names.map((name) => input[name]).find((value): value is string => typeof value === "string" && value !== "");
}

/** A number or a text as it is shown. */
export function shownValue(value: unknown): string | undefined {
  return typeof value === "number" || (typeof value === "string" && value !== "") ? String(value) : undefined;
}

/** The words of a list, joined; nothing for a list without any. */
export function joinedTexts(values: readonly unknown[], separator = " "): string | undefined {
  return values.filter((value) => typeof value === "string" && value !== "").join(separator) || undefined;
}

export function fieldsOf(value: unknown): ToolInput {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? { ...value } : {};
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}
