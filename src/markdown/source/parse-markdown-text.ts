import { splitMarkdown } from "@shared/values/markdown-complexity";
import type { RootContent } from "mdast";
import { isNestedTooDeep } from "./nesting";
import { parseMarkdown } from "./parse-markdown";

/**
 * Parses a complete text for another renderer, in which dollar signs are amounts and not math. A text that is nested too
 * deeply becomes one plain paragraph.
 */
export function parseMarkdownText(text: string): readonly RootContent[] {
  const nodes = splitMarkdown(text)?.flatMap((source) => parseMarkdown(source, { hasMath: false }));
  if (nodes && !isNestedTooDeep(nodes)) return nodes;
  return [{ type: "paragraph", children: [{ type: "text", value: text }] }];
}
