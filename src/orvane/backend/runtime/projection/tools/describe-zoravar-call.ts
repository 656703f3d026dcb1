import type { SummaryWording } from "@/lib/records/tool-call";
import type { ToolDescription } from "./tool-description";
import { fieldsOf, firstText, joinedTexts, listOf, shownValue, type ToolInput } from "./tool-input";
import { toolDisplayName } from "./tool-names";
import { SUMMARY_LIMIT, truncateText } from "./tool-texts";

type Describe = (input: ToolInput) => Pick<ToolDescription, "label" | "summary" | "wording">;

/** Descriptions of file and shell actions on the user's own computer. */
const ACTIONS: ReadonlyMap<string, Describe> = new Map<string, Describe>([
  ["fs.write", (input) => ({ label: "Saved file", summary: fileName(input) })],
  ["fs.read", (input) => ({ label: "Read file", summary: fileName(input) })],
  ["fs.list", (input) => ({ label: "Looked in folder", summary: fileName(input) })],
  ["fs.stat", (input) => ({ label: "Checked", summary: fileName(input) })],
  ["fs.delete", (input) => ({ label: "Deleted", summary: fileName(input) })],
  ["shell.exec", (input) => ({ label: "Ran on This PC", summary: truncateSummary(commandLine(input)) })],
  ["list_computers", () => ({ label: "Checked computers" })],
]);

/** Descriptions of screen, browser and process actions on the user's own computer. */
const SCREEN_ACTIONS: ReadonlyMap<string, Describe> = new Map<string, Describe>([
  ...describeAllAs(["screenshot", "get_screenshot", "zoom"], () => ({ label: "Looked at the screen" })),
  ["browser_screenshot", () => ({ label: "Looked at the page" })],
  ...describeAllAs(["click", "left_click"], (input) => ({ label: "Clicked", wording: positionSummary(input) })),
  ["double_click", (input) => ({ label: "Double-clicked", wording: positionSummary(input) })],
  ["right_click", () => ({ label: "Right-clicked" })],
  ["triple_click", () => ({ label: "Triple-clicked" })],
  ["drag", () => ({ label: "Dragged" })],
  ["scroll", (input) => ({ label: "Scrolled", summary: firstText(input, "direction") })],
  ...describeAllAs(["type_text", "type"], (input) => ({ label: "Typed", wording: typedLength(input) })),
  ...describeAllAs(["press_key", "key", "browser_press"], (input) => ({
    label: "Pressed",
    summary: firstText(input, "key"),
  })),
  [
    "hotkey",
    (input) => ({ label: "Pressed", summary: firstText(input, "keys") ?? joinedTexts(listOf(input.keys), "+") }),
  ],
  ...describeAllAs(["launch_app", "open_app"], (input) => ({
    label: "Opened",
    summary: firstText(input, "name", "app"),
  })),
  ...describeAllAs(["focus_window", "bring_to_front"], (input) => ({
    label: "Switched to",
    summary: firstText(input, "title", "name"),
  })),
  ...describeAllAs(["list_windows", "get_window_state"], () => ({ label: "Checked open windows" })),
  [
    "list_apps",
    (input) => ({
      label: input.installed ? "Checked installed apps" : "Checked running apps",
      summary: firstText(input, "query"),
    }),
  ],
  ["get_accessibility_tree", (input) => ({ label: "Read the window", summary: firstText(input, "title") })],
  ["click_element", (input) => ({ label: "Clicked", wording: elementSummary(input.id) })],
  ["set_value", (input) => ({ label: "Filled in", wording: elementSummary(input.id) })],
  ["browser_open", (input) => ({ label: "Opened in browser", summary: firstText(input, "url") })],
  ["browser_observe", () => ({ label: "Read the page" })],
  ["browser_act", describePageAction],
  ["browser_extract", () => ({ label: "Read page content" })],
  ["browser_use_chrome", () => ({ label: "Connected to your Chrome" })],
  ...describeAllAs(["zoravar_do", "browser_do"], (input) => ({
    label: "⚡ Fast mode",
    ...(input.taskId
      ? { wording: { key: "toolDetail.stillWorking" } }
      : { summary: truncateSummary(firstText(input, "goal")) }),
  })),
  ["browser_use_orvane", () => ({ label: "Back to Orvane's browser" })],
  ["browser_scroll", () => ({ label: "Scrolled the page" })],
  ["browser_back", () => ({ label: "Went back" })],
  ...describeAllAs(["browser_tabs", "browser_switch_tab"], () => ({ label: "Browser tabs" })),
  ["process_start", (input) => ({ label: "Started", summary: commandLine(input) })],
  ["process_output", () => ({ label: "Checked output" })],
  ["process_stop", () => ({ label: "Stopped process" })],
  ["process_list", () => ({ label: "Checked processes" })],
  ["action_log", () => ({ label: "Checked recent actions" })],
]);

const PAGE_ACTIONS = new Map([
  ["click", "Clicked"],
  ["fill", "Filled in"],
  ["press", "Pressed"],
]);

const SCREEN_PREFIX = "zoravar.cua.";

/** Builds the label and summary for an action on the user's own computer. */
export function describeZoravarToolCall(action: string, input: ToolInput): ToolDescription {
  if (!action.startsWith(SCREEN_PREFIX)) {
    return ACTIONS.get(action)?.(input) ?? { label: "Used This PC", summary: action || undefined };
  }
  const isWrapped = action === `${SCREEN_PREFIX}call`;
  const name = isWrapped ? (firstText(input, "tool") ?? "") : action.slice(SCREEN_PREFIX.length);
  const describe = SCREEN_ACTIONS.get(name);
  return describe?.(isWrapped ? fieldsOf(input.args) : input) ?? { label: toolDisplayName(name || "zoravar") };
}

function describeAllAs(names: readonly string[], describe: Describe): [string, Describe][] {
  return names.map((name) => [name, describe]);
}

function describePageAction(input: ToolInput): ReturnType<Describe> {
  if (Array.isArray(input.actions)) {
    return {
      label: "Worked on the page",
      wording: { key: "toolDetail.steps", values: { count: input.actions.length } },
    };
  }
  const label = PAGE_ACTIONS.get(firstText(input, "action") ?? "click") ?? "Worked on the page";
  return { label, wording: elementSummary(input.ref) };
}

function positionSummary({ x, y }: ToolInput): SummaryWording | undefined {
  const [across, down] = [shownValue(x), shownValue(y)];
  return across && down ? { key: "toolDetail.at", values: { x: across, y: down } } : undefined;
}

function elementSummary(id: unknown): SummaryWording | undefined {
  const shown = shownValue(id);
  return shown ? { key: "toolDetail.element", values: { id: shown } } : undefined;
}

function typedLength(input: ToolInput): SummaryWording | undefined {
  const count = firstText(input, "text")?.length;
  if (!count) return undefined;
  return count === 1 ? { key: "toolDetail.character" } : { key: "toolDetail.characters", values: { count } };
}

function commandLine(input: ToolInput): string | undefined {
  return joinedTexts([input.command, ...listOf(input.args)]);
}

function fileName(input: ToolInput): string | undefined {
  return firstText(input, "path")?.split(/[\\/]/).findLast(Boolean);
}

function truncateSummary(text: string | undefined): string | undefined {
  return text && truncateText(text, SUMMARY_LIMIT);
}
