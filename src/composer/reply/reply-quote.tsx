import type { Nodes } from "mdast";
import { Fragment, type ReactNode, useMemo } from "react";
import { readableText } from "@/lib/conversation/readable-text";
import { parseMarkdownText } from "@/markdown";

/** The maximum length of a quote's Markdown, which is more than fits on its single line. */
const MAX_QUOTED_LENGTH = 500;

/** The beginning of a message as one line, with its inline formatting. */
export function ReplyQuote({ text }: { readonly text: string }) {
  return useMemo(() => renderNodes(parseMarkdownText(readableText(text).slice(0, MAX_QUOTED_LENGTH))), [text]);
}

function renderNodes(nodes: readonly Nodes[]): ReactNode {
  // biome-ignore lint/suspicious/noArrayIndexKey: the nodes have no identity besides their order
  return nodes.map((node, index) => <Fragment key={index}>{renderNode(node)}</Fragment>);
}

function renderNode(node: Nodes): ReactNode {
  switch (node.type) {
    case "text":
      return node.value;
    case "strong":
      return <strong className="font-semibold">{renderNodes(node.children)}</strong>;
    case "emphasis":
      return <em>{renderNodes(node.children)}</em>;
    case "inlineCode":
      return <code className="fact">{node.value}</code>;
    case "delete":
      return "…"; // hides a spoiler
    case "image":
      return node.alt;
    case "paragraph":
    case "heading":
    case "tableCell":
      return <>{renderNodes(node.children)} </>;
    default:
      if ("children" in node) return renderNodes(node.children);
      return "value" in node ? `${node.value} ` : " ";
  }
}
