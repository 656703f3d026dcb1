import type { Definition, FootnoteDefinition, RootContent } from "mdast";
import { startsTooDeep } from "./nesting";
import { parseMarkdown } from "./parse-markdown";

/** The link and footnote definitions in a text, rewritten one to a paragraph so that they can precede another text. */
export function definitionsIn(source: string): string {
  if (!source.includes("]:") || startsTooDeep(source)) return "";
  return findDefinitions(parseMarkdown(source))
    .map((node) =>
      node.type === "definition"
        ? `[${node.identifier}]: <${escapeUrl(node.url)}>\n\n`
        : `[^${node.identifier}]: …\n\n`,
    )
    .join("");
}

/** Finds definitions in document order, also inside quotes and lists. */
export function findDefinitions(nodes: readonly RootContent[]): (Definition | FootnoteDefinition)[] {
  return nodes.flatMap((node) => {
    if (node.type === "definition") return [node];
    if (node.type === "footnoteDefinition") return [node, ...findDefinitions(node.children)];
    const isContainer = node.type === "blockquote" || node.type === "list" || node.type === "listItem";
    return isContainer ? findDefinitions(node.children) : [];
  });
}

function escapeUrl(url: string): string {
  // The parser resolves no character references in a Windows path.
  return /^[a-z]:(?:[\\/]|$)/i.test(url)
    ? url.replace(/[\\<>]/g, "\\$&")
    : url.replace(/[\\<>&\n\r]/g, (mark) => `&#${mark.charCodeAt(0)};`);
}
