import { translate } from "@/lib/language/translate";
import type { ActivityMessage } from "@/lib/records/message";
import { formatDuration } from "@/lib/time/duration";
import { hostOf } from "@/lib/tools/search-results";
import { toolCallLabel } from "@/lib/tools/tool-label";
import { normalizedToolName } from "@/lib/tools/tool-name";

const RUN_SUMMARY_TOOLS = 3;
const MIN_SHOWN_DURATION_MS = 1000;
const WEB_TOOLS = /webfetch|web_fetch|scrape|browser_open/;

type Run = readonly ActivityMessage[];

/** A one-line summary of a run of tool calls. */
export function runSummary(run: Run): string {
  return subagentSummary(run) ?? runStepsSummary(run);
}

function runStepsSummary(run: Run): string {
  const counts = new Map<string, number>();
  for (const { tool } of run) {
    const label = toolCallLabel(tool);
    counts.set(label, (counts.get(label) ?? 0) + 1);
  }
  const labels = [...counts].map(([label, count]) => (count > 1 ? `${label} ×${count}` : label));
  const named = labels.slice(0, RUN_SUMMARY_TOOLS).join(", ");
  const others = labels.length - RUN_SUMMARY_TOOLS;
  const tools = others > 0 ? `${named} ${translate("chat.run.more", { count: others })}` : named;
  return translate("chat.run.steps", { count: run.length, tools });
}

/** Returns undefined if the run started no subagents. */
function subagentSummary(run: Run): string | undefined {
  const tasks = run.filter(({ tool }) => normalizedToolName(tool.name) === "task");
  if (tasks.length === 0) return undefined;
  const elapsed = (run.at(-1)?.at ?? 0) - (run[0]?.at ?? 0);
  return [
    tasks.length === 1 ? translate("chat.subagents.ranOne") : translate("chat.subagents.ran", { count: tasks.length }),
    translate("chat.subagents.done", { count: tasks.filter(({ tool }) => tool.ok).length }),
    ...(elapsed >= MIN_SHOWN_DURATION_MS ? [formatDuration(elapsed)] : []),
  ].join(" · ");
}

/** The distinct hosts of the web pages that the run fetched. */
export function visitedSites(run: Run): readonly string[] {
  const hosts = run
    .filter(({ tool }) => WEB_TOOLS.test(tool.name.toLowerCase()))
    .flatMap(({ tool }) => hostOf(tool.summary ?? "") ?? []);
  return [...new Set(hosts)].filter((host) => host.includes("."));
}
