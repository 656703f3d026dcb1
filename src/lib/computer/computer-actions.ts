import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ComputerAction, RunningComputer } from "@/lib/records/computer";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";

export interface ComputerActionResult {
  readonly threadId: string;
  readonly action: ComputerAction;
  /** All computers that are running after the action. */
  readonly computers: readonly RunningComputer[];
}

const listeners = new Set<(result: ComputerActionResult) => void>();

/** Stops, restarts or wakes a thread's computer, and notifies every view that shows its state. */
export async function sendComputerAction({ botId, threadId }: WorkspaceOwner, action: ComputerAction): Promise<void> {
  const { computers } = await fetchLocalApi<Pick<ComputerActionResult, "computers">>(
    `/api/bots/${encodeURIComponent(botId)}/computer/${action}`,
    { method: "POST", json: { threadId } },
  );
  for (const listener of [...listeners]) listener({ threadId, action, computers });
}

/** Subscribes to the successful computer actions of this page. Returns the unsubscribe function. */
export function onComputerAction(listener: (result: ComputerActionResult) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
