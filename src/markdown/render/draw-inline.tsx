import type { Link, PhrasingContent } from "mdast";
import { Fragment, type ReactNode } from "react";
import { Formula } from "../parts/formula";
import { MarkdownImage } from "../parts/markdown-image";
import { MarkdownLink } from "../parts/markdown-link";
import { ReferenceText } from "../parts/reference-text";
import { Spoiler } from "../parts/spoiler";
import { markdownUrlTransform } from "../source/markdown-url";
import type { ParsedPiece } from "../source/parse-piece";
import { nodeDirection } from "../source/text-direction";

/** Draws what stands in a line. The words of a link mention nobody and refer to no thread. */
export function drawInline(nodes: readonly PhrasingContent[], piece: ParsedPiece, isInLink = false): ReactNode[] {
  return nodes.map((node, index) => {
    const drawn = drawNode(node, piece, isInLink);
    // biome-ignore lint/suspicious/noArrayIndexKey: the nodes are the text in its order
    return typeof drawn === "string" ? drawn : <Fragment key={index}>{drawn}</Fragment>;
  });
}

function drawNode(node: PhrasingContent, piece: ParsedPiece, isInLink: boolean): ReactNode {
  switch (node.type) {
    case "text":
      return isInLink || !/[@#]/.test(node.value) ? node.value : <ReferenceText text={node.value} />;
    case "html":
      return node.value;
    case "break":
      return <br />;
    case "emphasis":
      return <em>{drawInline(node.children, piece, isInLink)}</em>;
    case "strong":
      return <strong className="font-semibold">{drawInline(node.children, piece, isInLink)}</strong>;
    case "delete":
      return <Spoiler>{drawInline(node.children, piece, isInLink)}</Spoiler>;
    case "inlineCode":
      return (
        <code dir="ltr" className="fact break-words rounded-xs bg-raised px-1 py-px [unicode-bidi:isolate]">
          {node.value}
        </code>
      );
    case "inlineMath":
      return <Formula tex={node.value} isDisplay={false} />;
    case "link":
      return drawLink(node, piece);
    case "linkReference": {
      const url = piece.addresses.get(node.identifier) ?? "";
      return drawLink({ type: "link", url, children: node.children }, piece);
    }
    case "image":
      return <MarkdownImage src={markdownUrlTransform(node.url)} alt={node.alt ?? ""} />;
    case "imageReference": {
      const url = piece.addresses.get(node.identifier);
      // While the text grows, the address may not be there yet.
      return url ? <MarkdownImage src={markdownUrlTransform(url)} alt={node.alt ?? ""} /> : null;
    }
    case "footnoteReference":
      return <sup className="text-ink-secondary">{node.label ?? node.identifier}</sup>;
  }
}

function drawLink(link: Link, piece: ParsedPiece): ReactNode {
  const [first, ...others] = link.children;
  const href = markdownUrlTransform(link.url);
  if (first?.type === "image" && others.length === 0) {
    const src = markdownUrlTransform(first.url);
    return <MarkdownImage src={src} alt={first.alt ?? ""} openUrl={href} />;
  }
  return (
    <MarkdownLink href={href} dir={nodeDirection(link)}>
      {drawInline(link.children, piece, true)}
    </MarkdownLink>
  );
}
