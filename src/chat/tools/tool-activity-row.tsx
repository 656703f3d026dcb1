import { Suspense } from "react";
import { approvalActionLabel } from "@/lib/approvals/approval-texts";
import { placeKey } from "@/lib/computer/place";
import { translate } from "@/lib/language/translate";
import { lazy, memo } from "@/lib/language/use-language";
import type { ComputerPlace } from "@/lib/records/computer";
import type { ToolCall } from "@/lib/records/tool-call";
import { runningCallLabel } from "@/lib/tools/current-activity";
import { toolCallLabel, toolCallSummary } from "@/lib/tools/tool-label";
import { Fold, PlaceIcon, ToolIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import { CallFollowUps } from "./call-follow-ups";
import { callStatus } from "./call-status";
import type { HtmlShowContext } from "./show/html-show-frame";
import { useAwaitsApproval } from "./use-awaits-approval";

const CallDetails = lazy(async () => ({ default: (await import("./call-details")).CallDetails }));

export interface ToolActivityRowProps {
  readonly tool: ToolCall;
  /** Where a browser or computer tool ran. */
  readonly place?: ComputerPlace;
  /** Required to render the HTML page of a show tool call. */
  readonly showContext?: HtmlShowContext;
}

const LOOKS = {
  "asked for": { plate: "bg-raised", label: "" },
  running: { plate: "bg-accent-tint text-accent-text", label: "shimmering" },
  failed: { plate: "bg-danger-tint text-danger", label: "text-danger" },
  done: { plate: "bg-raised", label: "text-ink" },
} as const;

/** One tool call: a line that expands to its input and output, with its follow-ups below. */
export const ToolActivityRow = memo(function ToolActivityRow({ tool, place, showContext }: ToolActivityRowProps) {
  const { name } = tool;
  const summary = toolCallSummary(tool);
  const status = callStatus(tool);
  const awaitsApproval = useAwaitsApproval(tool, showContext);
  const state = awaitsApproval ? "asked for" : status.isRunning ? "running" : status.hasFailed ? "failed" : "done";
  const look = LOOKS[state];
  const label = callLabel(tool, state);
  return (
    <>
      <Fold
        testId="tool-activity"
        label={translate("toolDetail.label", {
          name: label,
          status: awaitsApproval ? translate("task.waiting") : status.text,
        })}
        className="min-h-control gap-2.5"
        summary={
          <>
            <span className={classNames("grid size-5 flex-none place-items-center rounded-sm", look.plate)}>
              <ToolIcon name={name} failed={status.hasFailed} className="size-3" />
            </span>
            {place && (
              <span data-testid="tool-place" role="img" aria-label={translate(placeKey(place))} className="flex-none">
                <PlaceIcon place={place} className="size-3.5" />
              </span>
            )}
            <span className={classNames("max-w-88 flex-none truncate", label === name && "fact", look.label)}>
              {label}
            </span>
            {summary && summary !== label && !/[\s/]/.test(name) && (
              <span title={summary} className="fact truncate">
                {summary.replace(/^https?:\/\/(?:www\.)?/i, "")}
              </span>
            )}
          </>
        }
      >
        <Suspense>
          <CallDetails tool={tool} />
        </Suspense>
      </Fold>
      <CallFollowUps tool={tool} showContext={showContext} />
    </>
  );
});

function callLabel(tool: ToolCall, state: keyof typeof LOOKS): string {
  if (state === "asked for") return translate("approval.card.wantsTo", { action: approvalActionLabel(tool.name) });
  return state === "running" ? runningCallLabel(tool) : toolCallLabel(tool) || translate("toolLabel.working");
}
