import type { IdeChatEntry } from "@shared/code-remote/records";
import { normalizedToolName, toolWords } from "@/lib/tools/tool-name";

/** One step of the agent's work: a call of a tool. */
export type IdeWorkStep = Extract<IdeChatEntry, { k: "tool" }>;

/** The label for each kind of tool. The first pattern that matches the tool's name is used. */
const STEP_LABELS: readonly (readonly [RegExp, string])[] = [
  [/^(?:bash|shell|run_command|terminal)$/, "Ran a command"],
  [/^(?:read|view|read_file|cat)$/, "Read a file"],
  [/^(?:write|edit|multiedit|multi_edit|apply_patch|patch|str_replace|morph_edit|create_file)$/, "Edited a file"],
  [/^(?:grep|codesearch|code_search|search)$/, "Searched the code"],
  [/^(?:glob|list|ls|find)$/, "Looked through files"],
  [/^(?:websearch|web_search|image_search|x_search)$/, "Searched the web"],
  [/^(?:webfetch|web_fetch|scrapewebpage|scrape_webpage|fetch)$/, "Read a web page"],
  [/^(?:task|agent|subagent|create_agent|delegate)$/, "Started a helper"],
  [/^(?:todowrite|todo_write|todoread|todo_read|update_plan|plan)$/, "Updated the plan"],
  [/^connectors?_search$/, "Looked for a connector"],
  [/^connectors?_describe$/, "Checked a connector"],
  [/^connectors?_call$/, "Used a connector"],
  [/^canvas/, "Drew on the Canvas"],
  [/^skill$/, "Used a skill"],
  [/^product_search$/, "Searched products"],
  [/^(?:ask_?user_?question|question)$/, "Asked you a question"],
  [/^task_notification$/, "Heard back from a background task"],
  [/^(?:get_)?agent_status$/, "Checked on a helper"],
  [/^(?:sleep|wait)$/, "Waited"],
  [/^lsp_\w+$/, "Checked the code"],
];

const FILE_TOOLS =
  /^(?:read|view|read_file|write|edit|multiedit|multi_edit|apply_patch|create_file|str_replace|morph_edit)$/;

/** Matches a file path or a file name, with an extension. */
const FILE_PATH = /^(?:[a-z]:[\\/]|\/|\.{0,2}[\\/]?[\w.-]+[\\/])?[^\s<>"|?*]+\.[a-z\d]{1,8}$/i;

/** The tool's own name, without the prefixes of the servers and apps that offer it. */
export function stepToolName(name: string): string {
  return normalizedToolName(name).replace(/^(?:orvane|zendrel|havrel)_/, "");
}

/** A short description of what a step did. */
export function toolStepLabel({ name }: IdeWorkStep): string {
  const tool = stepToolName(name);
  const known = STEP_LABELS.find(([names]) => names.test(tool))?.[1];
  if (known) return known;
  const words = toolWords(tool || name).trim();
  return words ? words.charAt(0).toUpperCase() + words.slice(1) : "Used a tool";
}

/** The file that a step has read or written. */
export function toolStepFilePath({ name, summary }: IdeWorkStep): string | undefined {
  const path = summary?.trim() ?? "";
  return FILE_TOOLS.test(stepToolName(name)) && FILE_PATH.test(path) ? path : undefined;
}

export function isStepRunning({ status }: IdeWorkStep): boolean {
  return status === "running" || status === "pending";
}

export function isStepFailed({ status }: IdeWorkStep): boolean {
  return status === "failed" || status === "error";
}

export function workStepsSummary(steps: readonly IdeWorkStep[]): string {
  if (steps.some(isStepRunning)) return "Working…";
  const failed = steps.filter(isStepFailed).length;
  return countSteps(steps.length) + (failed > 0 ? ` · ${failed} failed` : "");
}

export function countSteps(count: number): string {
  return `Worked · ${count} ${count === 1 ? "step" : "steps"}`;
}
