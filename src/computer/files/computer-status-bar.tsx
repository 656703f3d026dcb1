import { Monitor, RefreshCw } from "lucide-react";
import type { ComputerAction } from "@/lib/records/computer";
import { countOf } from "@/lib/text/count-of";
import { Button, IconButton, Plate } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { WorkspaceBrowser, WorkspaceBrowserState, WorkspaceComputerState } from "./workspace-browser";
import type { WorkspaceEntry } from "./workspace-requests";

const STATUSES: Readonly<Record<WorkspaceComputerState, { label: string; dot: string; actions: ComputerAction[] }>> = {
  running: { label: "Running", dot: "bg-success", actions: ["restart", "stop"] },
  waking: { label: "Waking up", dot: "animate-breathe bg-warning", actions: [] },
  stopped: { label: "Asleep", dot: "bg-control", actions: ["wake"] },
  unknown: { label: "Connecting", dot: "animate-breathe bg-control", actions: [] },
};

const ACTIONS: Readonly<Record<ComputerAction, { label: string; pending: string; hint: string }>> = {
  restart: { label: "Restart", pending: "Restarting…", hint: "Restart this computer" },
  stop: { label: "Stop", pending: "Stopping…", hint: "Stop this computer (stops billing)" },
  wake: { label: "Wake", pending: "Waking…", hint: "Wake this computer" },
};

interface ComputerStatusBarProps {
  readonly botName: string;
  readonly browser: WorkspaceBrowser;
  readonly state: WorkspaceBrowserState;
}

export function ComputerStatusBar({ botName, browser, state }: ComputerStatusBarProps) {
  const { status, pendingAction, loadingFolder, listings, folder } = state;
  const { label, dot, actions } = STATUSES[status];
  const entries = listings.get(folder);
  return (
    <div className="flex flex-none items-center gap-0.5 py-2.5 pr-2.5 pl-3">
      <span className="mr-2 @max-[26rem]:hidden">
        <Plate size="large">
          <Monitor />
        </Plate>
      </span>
      <div className="min-w-0 flex-1">
        <h2 dir="ltr" className="truncate font-semibold">
          {botName}'s computer
        </h2>
        <p className="flex items-center gap-1.5 text-ink-secondary text-sm">
          <span className={classNames("size-1.5 flex-none rounded-full", dot)} />
          <span className="truncate">
            <span role="status">{label}</span>
            {entries && ` · ${countText(entries, "directory", "folder")}, ${countText(entries, "file", "file")}`}
          </span>
        </p>
      </div>
      {actions.map((action) => (
        <Button
          key={action}
          variant={action === "wake" ? "raised" : "plain"}
          title={ACTIONS[action].hint}
          busy={action === pendingAction}
          disabled={pendingAction !== undefined && action !== pendingAction}
          onClick={() => browser.controlComputer(action)}
        >
          {action === pendingAction ? ACTIONS[action].pending : ACTIONS[action].label}
        </Button>
      ))}
      <IconButton
        icon={<RefreshCw className={classNames(loadingFolder !== undefined && "animate-spin")} />}
        label="Refresh workspace"
        hint="Refresh"
        disabled={pendingAction !== undefined}
        onClick={() => browser.refresh()}
      />
    </div>
  );
}

function countText(entries: readonly WorkspaceEntry[], type: WorkspaceEntry["type"], noun: string): string {
  return countOf(entries.filter((entry) => entry.type === type).length, noun);
}
