import type { IdeAgentSummary } from "@shared/code-remote/records";
import { classNames } from "@/ui/class-names";

type Status = Pick<IdeAgentSummary, "status" | "pending">;

export function agentStatusText({ status, pending }: Status): string {
  if (pending.length === 1) return "Needs your approval";
  if (pending.length > 1) return `${pending.length} approvals waiting`;
  if (status === "running") return "Working";
  if (status === "error") return "Stopped with an error";
  return status === "closed" ? "Closed" : "Idle";
}

function agentStatusDot({ status, pending }: Status): string {
  if (pending.length > 0) return "bg-waiting";
  if (status === "running") return "animate-breathe bg-ready";
  if (status === "error") return "bg-failed";
  return status === "initializing" ? "bg-working" : "bg-control";
}

/**
 * A dot in the colour of the agent's status. It has no label, so render `agentStatusText` or a similar text beside it.
 */
export function AgentStatusDot({ agent, className }: { readonly agent: Status; readonly className?: string }) {
  return (
    <span
      aria-hidden="true"
      className={classNames("size-2.5 flex-none rounded-full", agentStatusDot(agent), className)}
    />
  );
}

/** The chat's project and branch, as one text. */
export function agentPlace({ project, branch }: IdeAgentSummary): string {
  return [project, branch].filter(Boolean).join(" · ");
}
