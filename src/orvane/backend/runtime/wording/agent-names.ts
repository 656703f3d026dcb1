/** Names of agents that every bot starts with: they tell a person nothing. */
const USUAL_NAMES = new Set(["zendrel", "pelmor", "orvane", "default", "general", "build", "opencode"]);

/** The agent's name where it says something, else an empty text. */
export function visibleAgentName(name: string | null | undefined): string {
  const trimmed = name?.trim() ?? "";
  return USUAL_NAMES.has(trimmed.toLowerCase()) ? "" : trimmed;
}
