import { capitalize } from "@shared/values/capitalize";
import { PLATFORM_PROVIDER, unprefixedModelId } from "@/lib/models/model-id";

/** The display name for a model id; null without an id. */
export function modelDisplayName(modelId: string | null | undefined): string | null {
  if (!modelId) return null;
  const [, plan, name = ""] = /^(?:zendrel\/)?(claude-subscription|cursor)\/(.+)$/.exec(modelId) ?? [];
  if (plan === "claude-subscription") return `Claude ${capitalize(name)} (Subscription)`;
  if (plan === "cursor") return `${name === "default" ? "Auto" : modelLabelFromId(name)} via Cursor`;
  return modelLabelFromId(modelId.slice(modelId.lastIndexOf("/") + 1));
}

/** Derives a display name from a model id: "claude-sonnet-4.6-20260114" becomes "Claude Sonnet 4.6". */
function modelLabelFromId(id: string): string {
  const words = id.replace(/-(?:\d{8}|latest)$/i, "").split("-");
  return words.map(capitalize).join(" ");
}

/** A model reference in the format of the runtime's API. */
export interface RuntimeModelRef {
  readonly providerID: string;
  readonly modelID: string;
}

export function runtimeModelRef(modelId: string): RuntimeModelRef {
  return { providerID: PLATFORM_PROVIDER, modelID: unprefixedModelId(modelId) };
}
