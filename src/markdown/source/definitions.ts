import { isMarkdownTooComplex } from "@shared/values/markdown-complexity";
import type { Definition, FootnoteDefinition, RootContent } from "mdast";
import { parseMarkdown } from "./parse-markdown";

/** The link and footnote definitions of a text as Markdown, by identifier. A footnote's identifier begins with "^". */
export type Definitions = ReadonlyMap<string, string>;

/** The link and footnote definitions in a text, with their identifiers. */
export function definitionsIn(source: string): (readonly [identifier: string, definition: string])[] {
  if (!source.includes("]:") || isMarkdownTooComplex(source)) return [];
  return findDefinitions(parseMarkdown(source)).map((node) =>
    node.type === "definition"
      ? [node.identifier, `[${node.identifier}]: <${escapeUrl(node.url)}>`]
      : [`^${node.identifier}`, `[^${node.identifier}]: …`],
  );
}

/**
 * The definitions of the labels that a text contains. Parsing all definitions with each piece would take hours for a
 * hostile message that consists of definitions.
 */
export function definitionsFor(source: string, definitions: Definitions): string {
  const used = new Set<string>();
  for (const [, label = ""] of source.matchAll(LABEL_PATTERN)) {
    const definition = definitions.get(identifierOf(label));
    if (definition) used.add(definition);
  }
  return [...used].join("\n\n");
}

/** Matches a label in its brackets. The parser allows 999 characters. */
const LABEL_PATTERN = /\[((?:[^[\]\\]|\\[\s\S]){1,999})\]/g;

/** Returns the identifier that the parser gives a label: its case and the amount of white space do not matter. */
function identifierOf(label: string): string {
  return label.replace(/\s+/g, " ").trim().toLowerCase().toUpperCase().toLowerCase();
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

/** The URLs of the link definitions, by identifier. */
export function linkAddressesIn(nodes: readonly RootContent[]): ReadonlyMap<string, string> {
  // Reversed, because the first definition of a label wins.
  const definitions = findDefinitions(nodes).toReversed();
  return new Map(definitions.flatMap((node) => (node.type === "definition" ? [[node.identifier, node.url]] : [])));
}

function escapeUrl(url: string): string {
  // The parser resolves no character references in a Windows path.
  return /^[a-z]:(?:[\\/]|$)/i.test(url)
    ? url.replace(/[\\<>]/g, "\\$&")
    : url.replace(/[\\<>&\n\r]/g, (mark) => `&#${mark.charCodeAt(0)};`);
}
