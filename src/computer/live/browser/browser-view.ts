import { lastSegment } from "@shared/values/last-segment";
import type { ToolCall } from "@/lib/records/tool-call";
import { parseSearchResults, type WebSearch } from "@/lib/tools/search-results";
import { normalizedToolName } from "@/lib/tools/tool-name";
import type { ServedPage } from "@/lib/workspace/preview-target";
import type { BrowserCommand } from "../activity/browser-commands";
import { type BrowserPage, browserPageOfStep } from "../activity/browser-page";
import type { FileOp } from "../activity/file-ops";
import { withoutScheme } from "../activity/wording";

/** The `agent-browser` commands of a step, with the last address and screenshot of the turn so far. */
interface AgentReplay {
  readonly stepId?: string;
  readonly actions: readonly BrowserCommand[];
  readonly url?: string;
  readonly shot?: string;
}

export interface BrowserSources {
  /** The latest browser step. */
  readonly tool?: ToolCall;
  readonly agent?: AgentReplay;
  /** The latest page that the bot served. */
  readonly page?: ServedPage;
  /** A file that the user opened, or the file that the turn produced. */
  readonly htmlFile?: FileOp;
}

export type BrowserView =
  | { readonly kind: "replay"; readonly replay: AgentReplay }
  | { readonly kind: "file"; readonly file: FileOp }
  | { readonly kind: "served"; readonly page: ServedPage }
  | { readonly kind: "search"; readonly search: WebSearch }
  | { readonly kind: "visit"; readonly visit: BrowserPage; readonly tool: ToolCall }
  | { readonly kind: "output"; readonly tool: ToolCall }
  | { readonly kind: "empty" };

export interface BrowserAddress {
  /** The text that "Copy address" copies. */
  readonly copied: string;
  readonly shown: string;
  readonly host: string;
}

/** Chooses what the browser window shows. `navigated` is the page whose address the user has typed. */
export function browserViewOf({ tool, agent, page, htmlFile }: BrowserSources, navigated?: ServedPage): BrowserView {
  if (navigated) return { kind: "served", page: navigated };
  if (htmlFile) return { kind: "file", file: htmlFile };
  if (agent) return { kind: "replay", replay: agent };
  if (page) return { kind: "served", page };
  if (!tool) return { kind: "empty" };
  if (normalizedToolName(tool.name).includes("search")) return { kind: "search", search: parseSearchResults(tool) };
  const visit = browserPageOfStep(tool);
  return visit ? { kind: "visit", visit, tool } : { kind: "output", tool };
}

export function addressOf(view: BrowserView): BrowserAddress {
  switch (view.kind) {
    case "replay":
      return webAddress(view.replay.url, "Browser");
    case "visit":
      return webAddress(view.visit.url?.replace(/\/$/, ""), view.visit.title ?? "Browser");
    case "file":
      return { copied: `file://${view.file.path}`, shown: view.file.path, host: lastSegment(view.file.path) };
    case "served":
      return { ...webAddress(view.page.label), copied: view.page.url };
    case "search":
      return { copied: `search?q=${view.search.query}`, shown: view.search.query, host: "Search" };
    case "output":
      return webAddress(view.tool.summary);
    case "empty":
      return webAddress();
  }
}

function webAddress(url = "", fallbackHost = ""): BrowserAddress {
  const address = withoutScheme(url);
  return { copied: address, shown: address, host: address.split("/")[0] || fallbackHost };
}
