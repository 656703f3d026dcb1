import { ChevronRight, Monitor, Power } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { Badge, IconButton, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useRunningComputers } from "./use-running-computers";

/**
 * Shows how many cloud computers are being billed, and lets the user stop them. It is on the same line as the tools
 * menu, so that the layout does not move when a computer starts or stops.
 */
export function RunningComputers({ compact = false }: { readonly compact?: boolean }) {
  const { computers, stoppingId, stop } = useRunningComputers();
  const [isExpanded, setExpanded] = useState(false);
  if (computers.length === 0) return null;
  const summary =
    computers.length === 1
      ? translate("sidebar.computers.runningOne")
      : translate("sidebar.computers.running", { count: computers.length });

  if (compact) {
    return (
      <Tooltip text={summary}>
        <span role="img" aria-label={summary} className="relative grid size-9 place-items-center text-ink-secondary">
          <Monitor />
          <Badge solid tone="success" className="absolute top-0 right-0">
            {computers.length}
          </Badge>
        </span>
      </Tooltip>
    );
  }
  return (
    <>
      <button
        type="button"
        aria-expanded={isExpanded}
        title={`${summary} · ${translate("sidebar.computers.billed")}`}
        onClick={() => setExpanded(!isExpanded)}
        className="flex h-control max-w-full items-center gap-1 justify-self-end rounded-sm px-1 text-ink-secondary text-sm transition-colors hover:bg-raised-hover hover:text-ink"
      >
        <span className="size-2 flex-none rounded-full bg-success" />
        <span className="min-w-0 truncate">
          {summary} <span className="text-xs">{translate("sidebar.computers.billed")}</span>
        </span>
        <ChevronRight
          className={classNames("size-3 text-ink-tertiary transition-transform", isExpanded && "rotate-90")}
        />
      </button>
      {isExpanded && (
        <ul className="col-span-full max-h-48 overflow-y-auto py-0.5">
          {computers.map((computer) => (
            <li key={computer.threadId} className="flex items-center gap-2 py-1 pr-1 pl-9">
              <div className="min-w-0 flex-1">
                <p className="truncate font-medium">{computer.botName}</p>
                <p className="flex whitespace-pre text-ink-secondary text-sm">
                  <span className="truncate">{computer.threadName}</span> · {computer.status}
                </p>
              </div>
              <IconButton
                icon={<Power />}
                label={translate("sidebar.computers.stopOf", { name: computer.botName })}
                hint={translate("sidebar.computers.stop")}
                busy={stoppingId === computer.threadId}
                disabled={stoppingId !== undefined && stoppingId !== computer.threadId}
                onClick={() => stop(computer)}
              />
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
