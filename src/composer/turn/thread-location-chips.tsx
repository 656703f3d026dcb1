import { Folder, Monitor } from "lucide-react";
import { describeExecutionTarget } from "@/lib/computer/execution";
import type { ComputerExecution } from "@/lib/records/computer";
import { Chip } from "@/ui";

/** Shows which of the user's computers the thread runs on, and in which folder. */
export function ThreadLocationChips({ execution }: { readonly execution: ComputerExecution }) {
  const { device, folder } = describeExecutionTarget(execution);
  return (
    <div className="flex gap-0.5 pb-0.5">
      <Chip icon={<Monitor className="size-3.5" />}>{device}</Chip>
      {folder && (
        <Chip icon={<Folder className="size-3.5" />} title={execution.workingDirectory}>
          {folder}
        </Chip>
      )}
    </div>
  );
}
