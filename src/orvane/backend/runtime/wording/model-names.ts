/** The platform's own provider: its model ids begin with it, and the agent runtime knows it by this name. */
const PROVIDER = "zendrel";
const PREFIX = `${PROVIDER}/`;

/** How a person reads a model's id; null for none. */
export function modelDisplayName(modelId: string | null | undefined): string | null {
  if (!modelId) return null;
  const [, plan, name = ""] = /^(?:zendrel\/)?(claude-subscription|cursor)\/(.+)$/.exec(modelId) ?? [];
  if (plan === "claude-subscription") return `Claude ${capitalised(name)} (Subscription)`;
  if (plan === "cursor") return `${name === "default" ? "Auto" : modelLabelFromId(name)} via Cursor`;
  return modelLabelFromId(modelId.slice(modelId.lastIndexOf("/") + 1));
}

/** "claude-sonnet-4.6-20260114" reads "Claude Sonnet 4.6". */
export function modelLabelFromId(id: string): string {
  const words = id.replace(/-(?:\d{8}|latest)$/i, "").split("-");
  return words.map(capitalised).join(" ");
}

export function prefixedModelId(modelId: string): string {
  return modelId.startsWith(PREFIX) ? modelId : PREFIX + modelId;
}

export function unprefixedModelId(modelId: string): string {
  return modelId.startsWith(PREFIX) ? modelId.slice(PREFIX.length) : modelId;
}

/** A model as the agent runtime takes it. */
export interface RuntimeModelRef {
  readonly providerID: string;
  readonly modelID: string;
}

export function runtimeModelRef(modelId: string): RuntimeModelRef {
  return { providerID: PROVIDER, modelID: unprefixedModelId(modelId) };
}

function capitalised(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1);
}
