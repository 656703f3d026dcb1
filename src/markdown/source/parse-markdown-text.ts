import { splitMarkdown } from "@shared/values/markdown-complexity";
import type { RootContent } from "mdast";
import { linkAddressesIn } from "./definitions";
import { isNestedTooDeep } from "./nesting";
import { parseMarkdown, withDescendants } from "./parse-markdown";

/**
 * Parses a complete text for another renderer, in which dollar signs are amounts and not math. A text that is nested
 * too deeply becomes one plain paragraph.
 */
export function parseMarkdownText(text: string): readonly RootContent[] {
  const nodes = splitMarkdown(text)?.flatMap((source) => parseMarkdown(source, { hasMath: false }));
  if (nodes && !isNestedTooDeep(nodes)) return withLinkAddresses(nodes);
  return [{ type: "paragraph", children: [{ type: "text", value: text }] }];
}

/** Converts reference links, whose address is defined elsewhere in the text, to ordinary links. */
function withLinkAddresses(nodes: readonly RootContent[]): readonly RootContent[] {
  const addresses = linkAddressesIn(nodes);
  for (const node of addresses.size > 0 ? nodes.flatMap(withDescendants) : []) {
    if (node.type === "linkReference") Object.assign(node, { type: "link", url: addresses.get(node.identifier) ?? "" });
  }
  return nodes;
}
