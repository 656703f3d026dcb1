import type { IdeAgentSummary } from "@shared/code-remote/records";

export interface IdeAgentGroup {
  readonly key: "needs" | "working" | "done";
  readonly label: string;
  readonly agents: readonly IdeAgentSummary[];
}

const LABELS: readonly (readonly [IdeAgentGroup["key"], string])[] = [
  ["needs", "Needs you"],
  ["working", "Working"],
  ["done", "Done"],
];

/** Groups the shared chats by what they need from the user. Omits empty groups. */
export function groupIdeAgents(agents: readonly IdeAgentSummary[]): readonly IdeAgentGroup[] {
  return LABELS.map(([key, label]) => ({
    key,
    label,
    agents: agents.filter((agent) => groupOf(agent) === key),
  })).filter((group) => group.agents.length > 0);
}

function groupOf({ pending, status, attentionReason }: IdeAgentSummary): IdeAgentGroup["key"] {
  const needsUser = attentionReason === "permission" || attentionReason === "error";
  if (pending.length > 0 || status === "error" || needsUser) return "needs";
  return isAgentActive(status) ? "working" : "done";
}

/** Whether the agent is running or starting. */
export function isAgentActive(status: string): boolean {
  return status === "running" || status === "initializing";
}
