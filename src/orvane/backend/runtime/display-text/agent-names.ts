/** Default agent names, which are hidden because they mean nothing to the user. */
const USUAL_NAMES = new Set(["zendrel", "pelmor", "orvane", "default", "general", "build", "opencode"]);

/** The agent's name, or an empty string if it is a default name. */
export function visibleAgentName(name: string | null | undefined): string {
  const trimmed = name?.trim() ?? "";
  return USUAL_NAMES.has(trimmed.toLowerCase()) ? "" : trimmed;
}

/** Converts the platform's name of a skill or agent to its display name. */
export function toProductAgentName(name: string): string {
  return name.replace(/^zendrel-/, "orvane-");
}

export function toPlatformAgentName(name: string): string {
  return name.replace(/^orvane-/, "zendrel-");
}

/** Rebrands the text of one of the platform's own skills. */
export function toProductWording(text: string): string {
  return text.replace(/\bZendrel\b/g, "Orvane").replace(/\bzendrel\b/g, "orvane");
}
