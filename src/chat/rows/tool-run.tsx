import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import type { ActivityMessage } from "@/lib/records/message";
import { toolIcon } from "@/lib/tools/tool-icon";
import { ToolIcon } from "@/ui";
import { ToolScreenshot } from "../tools/tool-screenshot";
import { FoldPill } from "./fold-pill";
import { runSummary, visitedSites } from "./run-summary";

const MAX_ICONS = 4;
const MAX_SITES = 3;

export interface ToolRunProps {
  readonly messages: readonly ActivityMessage[];
  readonly forceOpen?: boolean;
  /** Renders the expanded rows. */
  readonly children: () => ReactNode;
}

/** Consecutive successful tool calls, collapsed into one line. */
export function ToolRun({ messages, forceOpen, children }: ToolRunProps) {
  const summary = runSummary(messages);
  const sites = visitedSites(messages);
  const screen = messages.findLast(({ tool }) => tool.screen)?.tool.screen;
  return (
    <FoldPill
      forceOpen={forceOpen}
      title={(isOpen) => (isOpen ? undefined : `${summary}\n${translate("chat.run.showSteps")}`)}
      summary={
        <>
          <ToolRunIcons messages={messages} />
          <span className="truncate">{sites.length > 0 ? summary.split(" · ")[0] : summary}</span>
          {sites.length > 0 && <Sites hosts={sites} />}
        </>
      }
      preview={
        screen === undefined ? undefined : (
          <div className="mt-2">
            <ToolScreenshot src={screen} />
          </div>
        )
      }
    >
      {children}
    </FoldPill>
  );
}

/** One icon for each kind of tool in the run. */
function ToolRunIcons({ messages }: { readonly messages: readonly ActivityMessage[] }) {
  const names = new Map<string, string>();
  for (const { tool } of messages) {
    const kind = toolIcon(tool.name);
    if (!names.has(kind)) names.set(kind, tool.name);
  }
  return (
    <span className="flex flex-none gap-1">
      {[...names.values()].slice(0, MAX_ICONS).map((name) => (
        <ToolIcon key={name} name={name} className="size-3" />
      ))}
    </span>
  );
}

function Sites({ hosts }: { readonly hosts: readonly string[] }) {
  return (
    <span className="flex flex-none items-center gap-2 phone:hidden">
      {hosts.slice(0, MAX_SITES).map((host) => (
        <span key={host} className="flex items-center gap-1">
          <span
            aria-hidden="true"
            className="grid size-3.5 place-items-center rounded-xs bg-raised-hover font-semibold text-2xs uppercase"
          >
            {host[0]}
          </span>
          {host}
        </span>
      ))}
      {hosts.length > MAX_SITES && `+${hosts.length - MAX_SITES}`}
    </span>
  );
}
