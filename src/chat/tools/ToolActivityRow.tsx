import { memo } from "react";
import { placeKey } from "@/lib/computer/place";
import { translate } from "@/lib/language/translate";
import type { ComputerPlace } from "@/lib/records/computer";
import type { ToolCall } from "@/lib/records/tool-call";
import { PlaceIcon, ToolIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import { CallDetails } from "./CallDetails";
import { CallFollowUps } from "./CallFollowUps";
import { callStatus } from "./call-status";
import { Fold } from "./Fold";
import type { HtmlShowContext } from "./show/HtmlShowFrame";

export interface ToolActivityRowProps {
  readonly tool: ToolCall;
  /** Where it happened, for tools that work a browser or a computer. */
  readonly place?: ComputerPlace;
  /** Without it, no page that the tool shows is drawn. */
  readonly showContext?: HtmlShowContext;
}

/** One step of a bot's work: a line that opens to what went in and came out, with what came of it below. */
export const ToolActivityRow = memo(function ToolActivityRow({ tool, place, showContext }: ToolActivityRowProps) {
  const { name, spoken, summary } = tool;
  const { isRunning, hasFailed, text: status } = callStatus(tool);
  const label = spoken || name || "Working…";
  return (
    <>
      <Fold
        testId="tool-activity"
        label={translate("toolDetail.label", { name: label, status })}
        className="min-h-control gap-2.5"
        summary={
          <>
            <span
              className={classNames(
                "grid size-5 flex-none place-items-center rounded-sm",
                hasFailed ? "bg-danger-tint text-danger" : isRunning ? "bg-accent-tint text-accent-text" : "bg-raised",
              )}
            >
              <ToolIcon name={name} failed={hasFailed} className="size-3" />
            </span>
            {place && (
              <span data-testid="tool-place" role="img" aria-label={translate(placeKey(place))} className="flex-none">
                <PlaceIcon place={place} className="size-3.5" />
              </span>
            )}
            <span
              className={classNames(
                "max-w-88 flex-none truncate",
                !spoken && "fact",
                isRunning ? "shimmering" : hasFailed ? "text-danger" : "text-ink",
              )}
            >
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
        <CallDetails tool={tool} />
      </Fold>
      <CallFollowUps tool={tool} showContext={showContext} />
    </>
  );
});
