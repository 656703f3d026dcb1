import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { Folder, Monitor } from "lucide-react";
import { useEffect } from "react";
import { describeExecutionTarget } from "@/lib/computer/execution";
import { localConnectionStatus, useLocalComputerStatus } from "@/lib/computer/this-pc-status";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import type { ComputerExecution } from "@/lib/records/computer";
import { classNames } from "@/ui/class-names";

/** The backend caches each response for 15 seconds, so polling faster gains nothing. */
const ONLINE_POLL_MS = 15_000;

export interface ThreadLocationLineProps {
  readonly threadId: string;
  /** Missing for a thread in the cloud, for which nothing is rendered. */
  readonly execution?: ComputerExecution;
}

/**
 * The line below the header of a thread that runs on one of the user's own computers: the computer, the folder, and the
 * current action or a connection problem.
 */
export function ThreadLocationLine({ threadId, execution }: ThreadLocationLineProps) {
  const status = useLocalComputerStatus();
  const { device, folder, here } = describeExecutionTarget(execution, status);
  const isOnline = useIsOnline(here ? undefined : execution?.deviceId);
  if (!execution) return null;
  const title = [execution.deviceName, execution.workingDirectory].filter(Boolean).join(" · ");
  const warning = here && status && localConnectionStatus(status);
  const action = here && status && !warning && currentActionOf(status, threadId);
  return (
    <p
      title={title}
      data-thread-location=""
      className="flex h-7 flex-none items-center gap-1.25 border-b px-4 text-ink-secondary text-sm"
    >
      <Monitor className="size-3.5 flex-none" />
      <span className="truncate">{device}</span>
      {folder && (
        <>
          · <Folder className="size-3.5 flex-none" />
          <span className="truncate">{folder}</span>
        </>
      )}
      {warning && (
        <>
          · <span className="truncate text-warning">{warning}</span>
        </>
      )}
      {action && (
        <>
          · <span className="truncate">{action}</span>
        </>
      )}
      {isOnline !== null && (
        <>
          · <span className={classNames(isOnline && "text-success")}>{isOnline ? "online" : "offline"}</span>
        </>
      )}
    </p>
  );
}

function currentActionOf({ currentAction }: LocalComputerStatus, threadId: string): string | undefined {
  const { thread, label } = currentAction ?? {};
  return !thread || thread === threadId ? label : undefined;
}

/** Whether another computer can be reached; null while that is not known. */
function useIsOnline(deviceId: string | undefined): boolean | null {
  const path = `/api/computers/${encodeURIComponent(deviceId ?? "")}/online`;
  const { loaded, reload } = useApiResource<{ readonly online?: boolean | null }>(path, { isEnabled: false });
  useEffect(
    () => (deviceId ? pollWhileVisible(() => void reload(), ONLINE_POLL_MS, { immediately: true }) : undefined),
    [deviceId, reload],
  );
  return loaded.status === "loaded" ? (loaded.value.online ?? null) : null;
}
