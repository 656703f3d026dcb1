/** Default agent names, which mean nothing to the user. */
const USUAL_NAMES = new Set(["zendrel", "pelmor", "orvane", "default", "general", "build", "opencode"]);

/** The agent's name, or an empty string if it is a default name. */
export function visibleAgentName(name: string | null | undefined): string {
  const trimmed = name?.trim() ?? "";
  return USUAL_NAMES.has(trimmed.toLowerCase()) ? "" : trimmed;
}
