import type { TimelineItem } from "@shared/code/daemon-protocol";
import { parseMcpToolName, toolNameForDisplay } from "@shared/code/tool-names";
import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import { withoutOverwrittenText } from "@shared/values/without-overwritten-text";
import { CircleAlert, FilePen, FileText, Search, Terminal, Wrench } from "lucide-react";
import { type MouseEvent, memo, useState } from "react";
import { GrowingText } from "../ui/growing-text";
import { AgentMessage, UserMessage } from "../ui/message";

const ICONS = { read: FileText, search: Search, edit: FilePen, write: FilePen, shell: Terminal, other: Wrench };

interface RowProps<Item = TimelineItem> {
  readonly item: Item;
  /** Whether this row belongs to the running turn and is still changing. */
  readonly isLive: boolean;
}

export const TimelineRow = memo(function TimelineRow({
  item,
  isLive,
  agentId,
}: RowProps & { readonly agentId: string }) {
  switch (item.type) {
    case "user_message":
      return <UserMessage {...item} />;
    case "assistant_message":
      return (
        <AgentMessage
          // Once the text is complete, the new key replaces the element, so that screen readers announce it. While text
          // is selected, the key stays the same, because a new element would clear the selection.
          key={String(isLive || getSelection()?.isCollapsed === false)}
          text={item.text}
          agentId={isLive ? undefined : agentId}
        />
      );
    case "reasoning":
      return (
        <p aria-live="off" className={isLive ? "shimmering w-fit" : "text-ink-secondary"}>
          {item.text}
        </p>
      );
    case "tool_call":
      return <StepRow item={item} isLive={isLive} />;
    case "stopped":
      return <p className="text-sm text-ink-secondary">Stopped</p>;
    case "error":
      return (
        <p className="flex gap-2 rounded-lg bg-danger-tint px-3 py-2 wrap-anywhere">
          <CircleAlert className="mt-0.5 text-danger" /> {item.message}
        </p>
      );
  }
});

function StepRow({ item: { name, status, detail }, isLive }: RowProps<Extract<TimelineItem, { type: "tool_call" }>>) {
  const [isInUse, setInUse] = useState(false);
  const Icon = ICONS[detail.type] ?? Wrench; // the chat may contain steps from a later version
  const state = {
    running: isLive ? "Running" : "Interrupted",
    completed: "Done",
    failed: "Failed",
    canceled: "Canceled",
  }[status];
  const tone = status === "failed" ? "text-danger" : state === "Running" ? "shimmering" : "";
  const line = (
    <>
      <Icon className="size-3.5" />
      <span className="flex-none">{toolNameForDisplay(parseMcpToolName(name)?.tool ?? name)}</span>
      {detail.command ? (
        <span className="fact truncate text-ink group-open:whitespace-pre-wrap group-open:wrap-anywhere">
          {revealHiddenText(detail.command)}
        </span>
      ) : (
        <span className="fact text-ink wrap-anywhere">{revealHiddenText(detail.filePath ?? detail.query ?? "")}</span>
      )}
      <span className={`flex-none text-sm ${tone}`}>{state}</span>
    </>
  );
  const look = "flex min-h-chip items-center gap-2 text-ink-secondary";
  return (
    <div className="border-l-2 border-hairline pl-3">
      {detail.output || detail.command ? (
        // The output of a running step is open. It stays open afterwards if the user has clicked or scrolled in it, and
        // if the step was cancelled, because no reply will describe that step.
        <details className="group" open={!!detail.output && (status === "running" || status === "canceled" || isInUse)}>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: a summary is a button */}
          <summary className={`${look} cursor-pointer hover:text-ink`} onClick={keepInPlace}>
            {line}
          </summary>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: it only notices that the user is reading */}
          <div
            aria-live="off"
            // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
            tabIndex={0}
            onFocus={() => setInUse(true)}
            onScroll={() => setInUse(true)}
            className="mt-1 flex max-h-80 flex-col-reverse overflow-y-auto rounded-lg bg-inset"
          >
            <GrowingText
              text={detail.output ? withoutOverwrittenText(detail.output) : "No output"}
              className="fact mb-auto whitespace-pre-wrap px-3 py-2 wrap-anywhere"
            />
          </div>
        </details>
      ) : (
        <div className={look}>{line}</div>
      )}
    </div>
  );
}

/**
 * Keeps a step in place while it opens. The transcript stays scrolled to its end, which could push the step out of
 * view.
 */
function keepInPlace({ currentTarget: summary }: MouseEvent): void {
  const { top } = summary.getBoundingClientRect();
  requestAnimationFrame(() => summary.closest("[role=log]")?.scrollBy(0, summary.getBoundingClientRect().top - top));
}
