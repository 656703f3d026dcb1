import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { ToolCall } from "@/lib/records/tool-call";
import { toolIcon } from "@/lib/tools/tool-icon";
import { parseBrowserCommands } from "../activity/browser-commands";
import type { Step } from "../activity/timeline";

/** Consecutive steps that look the same in the strip. Selecting the group selects its last step. */
export interface StepGroup {
  readonly last: Step;
  readonly count: number;
  readonly isCurrent: boolean;
}

/** The name of the tool whose icon represents a step. */
export function iconToolName(tool: ToolCall): string {
  return parseBrowserCommands(tool) ? "web_fetch" : tool.name;
}

const lookOf = memoizeByIdentity((tool: ToolCall) => `${toolIcon(iconToolName(tool))} ${tool.ok === false}`);

/** The groups by their last step. An unchanged group is reused, so that the strip can compare groups by identity. */
const knownGroups = new WeakMap<Step, StepGroup>();

export function groupSteps(steps: readonly Step[], currentIndex: number): StepGroup[] {
  const groups: StepGroup[] = [];
  let start = 0;
  steps.forEach((last, index) => {
    const next = steps[index + 1];
    if (next && lookOf(next.tool) === lookOf(last.tool)) return;
    const count = index + 1 - start;
    const isCurrent = currentIndex >= start && currentIndex <= index;
    const known = knownGroups.get(last);
    const group = known?.count === count && known.isCurrent === isCurrent ? known : { last, count, isCurrent };
    if (group !== known) knownGroups.set(last, group);
    groups.push(group);
    start = index + 1;
  });
  return groups;
}
