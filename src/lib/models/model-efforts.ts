/** Generation settings by model id, as stored in a project's routing policy. */
export type ModelSettings = Readonly<Record<string, unknown>>;

/** The reasoning effort by model id. Models without one are omitted. */
export function modelEfforts(settings: ModelSettings | null | undefined): Readonly<Record<string, string>> {
  const efforts = Object.entries(settings ?? {}).map(([model, fields]) => [model, fieldsOf(fields).reasoningEffort]);
  return Object.fromEntries(efforts.filter(([, effort]) => typeof effort === "string" && effort !== ""));
}

/** Returns the settings with one model's effort changed. A model left with no settings is removed. */
export function setModelEffort(
  settings: ModelSettings | null | undefined,
  model: string,
  effort: string | null,
): ModelSettings {
  const { [model]: own, ...others } = settings ?? {};
  const { reasoningEffort: _, ...fields } = fieldsOf(own);
  const changed = effort ? { ...fields, reasoningEffort: effort } : fields;
  return Object.keys(changed).length > 0 ? { ...others, [model]: changed } : others;
}

function fieldsOf(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === "object" && value !== null ? { ...value } : {};
}
