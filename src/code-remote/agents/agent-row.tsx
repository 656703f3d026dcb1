import type { IdeAgentSummary } from "@shared/code-remote/records";
import { Badge } from "@/ui";
import { AgentStatusDot, agentPlace, agentStatusText } from "./agent-status";

interface IdeAgentRowProps {
  readonly agent: IdeAgentSummary;
  readonly onOpen: () => void;
}

export function IdeAgentRow({ agent, onOpen }: IdeAgentRowProps) {
  const { title, pending, preview } = agent;
  const status = agentStatusText(agent);
  return (
    <button
      type="button"
      className="flex min-h-15 w-full items-center gap-3 rounded-lg px-3 py-2 text-start -outline-offset-2 transition-colors hover:bg-raised active:bg-raised-hover"
      onClick={onOpen}
    >
      <AgentStatusDot agent={agent} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium text-lg">{title || "Untitled agent"}</span>
        <span className="block truncate text-ink-secondary">
          {pending.length > 0 ? status : preview || agentPlace(agent) || status}
        </span>
      </span>
      {pending.length > 0 && <Badge tone="warning">{pending.length}</Badge>}
    </button>
  );
}
