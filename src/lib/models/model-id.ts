/**
 * The platform's own model provider. It is the prefix of the platform's model ids, and its provider id in the agent
 * runtime.
 */
export const PLATFORM_PROVIDER = "zendrel";
const PREFIX = `${PLATFORM_PROVIDER}/`;

export function prefixedModelId(modelId: string): string {
  return modelId.startsWith(PREFIX) ? modelId : PREFIX + modelId;
}

export function unprefixedModelId(modelId: string): string {
  return modelId.startsWith(PREFIX) ? modelId.slice(PREFIX.length) : modelId;
}
