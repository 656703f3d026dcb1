import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { ToolCall } from "@/lib/records/tool-call";
import { normalizedToolName } from "@/lib/tools/tool-name";
import { parseBrowserCommands } from "./browser-commands";
import { connectorCallOf, shownTarget, zoravarCallOf } from "./tool-payload";
import { isWebAddress } from "./wording";

/** The apps of the live desktop, in the order of the dock. */
export const PORTAL_APPS = ["files", "browser", "editor", "terminal", "apps", "screen"] as const;

export type PortalApp = (typeof PORTAL_APPS)[number];

export type ByApp<Value> = Readonly<Partial<Record<PortalApp, Value>>>;

/** The first rule whose pattern matches decides. */
type Rules = readonly (readonly [RegExp, PortalApp])[];

const BY_CONNECTOR_ACTION: Rules = [
  [/^fs\.list$/, "files"],
  [/^fs\./, "editor"],
  [/^shell\./, "terminal"],
  [/^zoravar\./, "screen"],
  [/^browser/, "browser"],
];

const BY_ZORAVAR_TOOL: Rules = [
  [/^browser_/, "browser"],
  [/^(?:process_|action_log$)/, "apps"],
];

const BY_TOOL_NAME: Rules = [
  [/^(?:bash$|pty_)/, "terminal"],
  [/^(?:(?:web_?|image_|x_|product_)search|web_?fetch|scrape_?webpage|browser_.*)$/, "browser"],
  [/^(?:list|glob|grep|codesearch)$/, "files"],
  [/^(?:read|write|edit|multiedit|morph_edit|apply_patch|patch)$/, "editor"],
];

/** The app that displays a tool call. Undefined for reasoning. */
export const appForToolCall = memoizeByIdentity((tool: ToolCall): PortalApp | undefined => {
  const name = normalizedToolName(tool.name);
  if (name === "reasoning" || name === "compaction") return undefined;
  if (parseBrowserCommands(tool)) return "browser";
  const zoravarCall = zoravarCallOf(tool);
  if (zoravarCall) return findApp(BY_ZORAVAR_TOOL, zoravarCall.name) ?? "screen";
  const shown = shownTarget(tool);
  if (shown) return isWebAddress(shown) ? "browser" : "editor";
  return findApp(BY_CONNECTOR_ACTION, connectorCallOf(tool)?.action ?? "") ?? findApp(BY_TOOL_NAME, name) ?? "apps";
});

function findApp(rules: Rules, text: string): PortalApp | undefined {
  return rules.find(([pattern]) => pattern.test(text))?.[1];
}
