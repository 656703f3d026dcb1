import { Folder, Monitor } from "lucide-react";
import { describeExecutionTarget } from "@/lib/computer/execution";
import type { ComputerExecution } from "@/lib/records/computer";

/** The device and folder of a thread that runs on one of the user's computers. */
export function ThreadLocationLine({ execution }: { readonly execution?: ComputerExecution }) {
  if (!execution) return null;
  const { device, folder } = describeExecutionTarget(execution);
  const title = [execution.deviceName, execution.workingDirectory].filter(Boolean).join(" · ");
  return (
    <p title={title} className="flex min-w-0 items-center gap-1.25 text-ink-secondary text-sm">
      <Monitor className="size-3.5" />
      <span className="truncate">{device}</span>
      {folder && (
        <>
          · <Folder className="size-3.5" />
          <span className="truncate">{folder}</span>
        </>
      )}
    </p>
  );
}
