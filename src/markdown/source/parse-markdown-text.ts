import type { RootContent } from "mdast";
import { isNestedTooDeep, startsTooDeep } from "./nesting";
import { parseMarkdown } from "./parse-markdown";

/** Parses a complete text for another renderer. A text that is nested too deeply becomes one plain paragraph. */
export function parseMarkdownText(text: string): readonly RootContent[] {
  const nodes = startsTooDeep(text) ? undefined : parseMarkdown(text);
  if (nodes && !isNestedTooDeep(nodes)) return nodes;
  return [{ type: "paragraph", children: [{ type: "text", value: text }] }];
}
