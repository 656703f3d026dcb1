import { isRecord } from "@shared/values/is-record";
import type { ToolCall } from "@/lib/records/tool-call";
import { firstText, toolArguments, toolOutputData, zoravarCallOf } from "./tool-payload";

/** The page that a browser step read. */
export interface BrowserPage {
  readonly url?: string;
  readonly title?: string;
  readonly text: string;
  readonly targets: readonly PageTarget[];
}

interface PageTarget {
  readonly kind: string;
  readonly label: string;
}

const MAX_TARGETS = 40;
const TARGET_LINE = /\[[\w-]+\]\s+(\w+)\s+"([^"]+)"/g;

export function browserPageOfStep(tool: ToolCall): BrowserPage | undefined {
  const page = toolOutputData(tool);
  if (!page) return undefined;
  const url = firstText(page, "url", "currentUrl") ?? firstText(toolArguments(tool), "url");
  const title = firstText(page, "title");
  const text = firstText(page, "pageText", "text", "content") ?? "";
  if (!url && !title && !text && !zoravarCallOf(tool)?.name.startsWith("browser_")) return undefined;
  return { url, title, text, targets: readTargets(page.targets).slice(0, MAX_TARGETS) };
}

function readTargets(targets: unknown): PageTarget[] {
  if (typeof targets === "string") {
    return Array.from(targets.matchAll(TARGET_LINE), ([, kind = "", label = ""]) => ({ kind, label }));
  }
  return (Array.isArray(targets) ? targets : []).flatMap((target) => {
    if (typeof target === "string") return readTargets(target);
    if (!isRecord(target)) return [];
    const label = firstText(target, "name", "label", "text");
    return label ? [{ kind: firstText(target, "role", "kind") ?? "link", label }] : [];
  });
}
