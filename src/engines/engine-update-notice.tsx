import { TriangleAlert } from "lucide-react";
import type { EngineSnapshot } from "@/lib/records/instance";
import { CopyCommandRow } from "@/ui";
import { classNames } from "@/ui/class-names";

export interface EngineUpdateNoticeProps {
  readonly update: NonNullable<EngineSnapshot["update"]>;
  readonly className?: string;
}

/** Announces a newer version of an engine, with the command that installs it. */
export function EngineUpdateNotice({ update, className }: EngineUpdateNoticeProps) {
  return (
    <div data-engine-update-notice className={classNames("flex gap-2 rounded-md bg-warning-tint p-2.5", className)}>
      <TriangleAlert className="mt-0.5 text-warning" />
      <div className="grid min-w-0 flex-1 grid-cols-1 gap-1">
        <p className="font-medium">{update.title}</p>
        <p className="text-sm">{update.message}</p>
        {update.command && <CopyCommandRow command={update.command} />}
      </div>
    </div>
  );
}
