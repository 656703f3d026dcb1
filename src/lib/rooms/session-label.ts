/** What the platform calls a session that takes part in a cloud room: `ab12 (agent) "Title"`. */
export interface SessionLabel {
  readonly shortId: string;
  readonly agent?: string;
  readonly title?: string;
}

const LABEL_PATTERN = /^(\S+)(?: \(([^)]*)\))?(?: "(.*)")?$/s;

/** A label of any other form counts as a short id as a whole. */
export function parseSessionLabel(label: string): SessionLabel {
  const [, shortId = label, agent, title] = LABEL_PATTERN.exec(label) ?? [];
  return { shortId, agent: agent || undefined, title: title || undefined };
}

/** The agent's name as the person knows it; the default agent has none. */
export function displayAgentName(agent: string | undefined): string | undefined {
  if (!agent || agent === "default") return undefined;
  return agent === "zendrel" ? "Orvane" : agent;
}

export function sessionDisplayName(label: string): { readonly name: string; readonly detail?: string } {
  const { shortId, agent, title } = parseSessionLabel(label);
  const agentName = displayAgentName(agent);
  return title ? { name: title, detail: agentName } : { name: agentName ?? shortId };
}
