import { normalizedToolName } from "./tool-name";

/** The tool categories that have their own icon. */
export type ToolIconClass =
  | "reasoning"
  | "search"
  | "products"
  | "web"
  | "document"
  | "edit"
  | "terminal"
  | "tasks"
  | "skill"
  | "question"
  | "team"
  | "connector"
  | "computer"
  | "generic";

/** Maps tool names to icon categories. The first matching pattern wins. */
const ICON_RULES: readonly (readonly [RegExp, ToolIconClass])[] = [
  [/^(?:reasoning|compaction)$/, "reasoning"],
  [/^(?:web_?search|image_search|x_search|grep|glob|codesearch)$/, "search"],
  [/^product_search$/, "products"],
  [/^(?:web_?fetch|scrape_?webpage|browser_.*)$/, "web"],
  [/^(?:read|list|lsp_\w+)$/, "document"],
  [/^(?:write|edit|multiedit|morph_edit|(?:apply_)?patch)$/, "edit"],
  [/^(?:bash|pty_.*)$/, "terminal"],
  [/^todo(?:_?write|read)$/, "tasks"],
  [/^skill$/, "skill"],
  [/^(?:question|ask)$/, "question"],
  [/(?:^|_)(?:task|ask_bot|delegate_bot|post_to_room|send_message|list_bots)$/, "team"],
  [/connector/, "connector"],
  [/^(?:computer|zoravar_)/, "computer"],
];

export function toolIcon(name: string): ToolIconClass {
  const ownName = normalizedToolName(name);
  return ICON_RULES.find(([names]) => names.test(ownName))?.[1] ?? "generic";
}
