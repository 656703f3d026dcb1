import { isMarkdownTooComplex } from "@shared/values/markdown-complexity";
import type { Nodes } from "mdast";
import { parseMarkdown, withDescendants } from "@/markdown";

interface Insertion {
  readonly offset: number;
  readonly inserted: string;
}

/**
 * Returns a function that renames the footnotes and link definitions of a message if an earlier message has defined the
 * same labels, because a label has only one meaning in a document. Call it with the text of each message, in order.
 */
export function createLabelSeparator(): (text: string) => string {
  const taken = new Set<string>();
  let count = 0;
  return (text) => {
    if (!text.includes("]:") || isMarkdownTooComplex(text)) return text;
    count += 1;
    const nodes = parseMarkdown(text).flatMap(withDescendants);
    const defined = nodes.flatMap((node) => (/definition$/i.test(node.type) ? labelOf(node) : []));
    const repeated = new Set(defined.filter((label) => taken.has(label)));
    for (const label of defined) taken.add(label);
    return nodes
      .filter((node) => labelOf(node).some((label) => repeated.has(label)))
      .map((node) => prefixInsertion(node, text, `${count}-`))
      .sort((one, other) => other.offset - one.offset)
      .reduce((result, { offset, inserted }) => result.slice(0, offset) + inserted + result.slice(offset), text);
  };
}

function labelOf(node: Nodes): readonly string[] {
  if (!("identifier" in node)) return [];
  return [node.type.startsWith("footnote") ? `^${node.identifier}` : node.identifier];
}

/** Returns the insertion that adds a prefix to the label of a definition or reference. */
function prefixInsertion(node: Nodes, text: string, prefix: string): Insertion {
  const start = node.position?.start.offset ?? 0;
  const end = node.position?.end.offset ?? 0;
  if (!("referenceType" in node)) return { offset: start + (node.type === "definition" ? 1 : 2), inserted: prefix };
  const labelStart = text.indexOf("[", start) + 1;
  switch (node.referenceType) {
    case "full": // [text][label]
      return { offset: text.lastIndexOf("[", end - 1) + 1, inserted: prefix };
    case "collapsed": // [label][]
      return { offset: end - 1, inserted: prefix + text.slice(labelStart, end - 3) };
    case "shortcut": // [label]
      return { offset: end, inserted: `[${prefix}${text.slice(labelStart, end - 1)}]` };
  }
}
