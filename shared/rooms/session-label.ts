/** The parts of the platform's label for a session in a cloud room: `ab12 (agent) "Title"`. */
export interface SessionLabel {
  readonly shortId: string;
  readonly agent?: string;
  readonly title?: string;
}

const LABEL_PATTERN = /^(\S+)(?: \(([^)]*)\))?(?: "(.*)")?$/s;

/** Parses a session's label. A label in any other format is used whole as the short id. */
export function parseSessionLabel(label: string): SessionLabel {
  const [, shortId = label, agent, title] = LABEL_PATTERN.exec(label) ?? [];
  return { shortId, agent: agent || undefined, title: title || undefined };
}

/** The agent's display name; undefined for the default agent. */
export function displayAgentName(agent: string | undefined): string | undefined {
  if (!agent || agent === "default") return undefined;
  return agent === "zendrel" ? "Orvane" : agent;
}

export function sessionDisplayName(label: string): { readonly name: string; readonly detail?: string } {
  const { shortId, agent, title } = parseSessionLabel(label);
  const agentName = displayAgentName(agent);
  return title ? { name: title, detail: agentName } : { name: agentName ?? shortId };
}
