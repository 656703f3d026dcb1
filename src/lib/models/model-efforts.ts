/** The generation settings of a project's models, by model id, as its routing policy holds them. */
export type ModelSettings = Readonly<Record<string, unknown>>;

/** The effort that is set for each model; models without one are left out. */
export function modelEfforts(settings: ModelSettings | null | undefined): Readonly<Record<string, string>> {
  const efforts = Object.entries(settings ?? {}).map(([model, fields]) => [model, fieldsOf(fields).reasoningEffort]);
  return Object.fromEntries(efforts.filter(([, effort]) => typeof effort === "string" && effort !== ""));
}

/** The same settings with another effort for one model. A model that is left without any setting goes. */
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
