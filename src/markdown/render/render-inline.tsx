import { withoutBidiOverrides } from "@shared/values/bidi-controls";
import type { Link, LinkReference, PhrasingContent } from "mdast";
import { Fragment, type ReactNode } from "react";
import { Formula } from "../components/formula";
import { MarkdownImageBlock } from "../components/markdown-image";
import { MarkdownLink } from "../components/markdown-link";
import { ReferenceText } from "../components/reference-text";
import { Spoiler } from "../components/spoiler";
import { markdownUrlTransform } from "../source/markdown-url";
import type { ParsedPiece } from "../source/parse-piece";
import { nodeDirection } from "../source/text-direction";

/** Renders inline nodes. Mentions and thread references are not detected inside links. */
export function renderInline(nodes: readonly PhrasingContent[], piece: ParsedPiece, isInLink = false): ReactNode[] {
  return nodes.map((node, index) => {
    const rendered = renderNode(node, piece, isInLink);
    // biome-ignore lint/suspicious/noArrayIndexKey: inline nodes have no identity besides their order
    return typeof rendered === "string" ? rendered : <Fragment key={index}>{rendered}</Fragment>;
  });
}

function renderNode(node: PhrasingContent, piece: ParsedPiece, isInLink: boolean): ReactNode {
  switch (node.type) {
    case "text": {
      const text = withoutBidiOverrides(node.value);
      return isInLink || !/[@#]/.test(text) ? text : <ReferenceText text={text} />;
    }
    case "html":
      // HTML tags show as text. The parser resolves no escapes inside tags, so remove the ones that
      // `escapeDollarDigits` added.
      return node.value.replaceAll("\\$", "$");
    case "break":
      return <br />;
    case "emphasis":
      return <em>{renderInline(node.children, piece, isInLink)}</em>;
    case "strong":
      return <strong className="font-semibold">{renderInline(node.children, piece, isInLink)}</strong>;
    case "delete":
      return <Spoiler>{renderInline(node.children, piece, isInLink)}</Spoiler>;
    case "inlineCode":
      return (
        <code dir="ltr" className="fact break-words rounded-xs bg-raised px-1 py-px [unicode-bidi:isolate]">
          {withoutBidiOverrides(node.value)}
        </code>
      );
    case "inlineMath":
      return <Formula tex={node.value} isDisplay={false} />;
    case "link":
      return renderLink(node, piece);
    case "linkReference":
      return renderLinkReference(node, piece);
    case "image":
      return <MarkdownImageBlock src={markdownUrlTransform(node.url)} alt={node.alt ?? ""} />;
    case "imageReference": {
      const url = piece.addresses.get(node.identifier);
      // While streaming, the definition may not have arrived yet.
      return url ? <MarkdownImageBlock src={markdownUrlTransform(url)} alt={node.alt ?? ""} /> : null;
    }
    case "footnoteReference":
      return <sup className="text-ink-secondary">{node.label ?? node.identifier}</sup>;
  }
}

function renderLinkReference({ identifier, children }: LinkReference, piece: ParsedPiece): ReactNode {
  const linkTo = (id: string, content: PhrasingContent[]) =>
    renderLink({ type: "link", url: piece.addresses.get(id) ?? "", children: content }, piece);
  const [text] = children;
  const isSource = text?.type === "text" && /^\d+ \d+$/.test(`${text.value} ${identifier}`);
  if (!isSource) return linkTo(identifier, children);
  // A numbered source. Its brackets separate it from a number before it, as in "2019[1]". For two sources side by side,
  // as in "[1][2]", the parser returns one link with the text "1" and the identifier "2".
  return [...new Set([text.value, identifier])].map((id) => (
    <Fragment key={id}>{linkTo(id, [{ type: "text", value: `[${id}]` }])}</Fragment>
  ));
}

function renderLink(link: Link, piece: ParsedPiece): ReactNode {
  const [first, ...others] = link.children;
  const href = markdownUrlTransform(link.url);
  if (first?.type === "image" && others.length === 0) {
    const src = markdownUrlTransform(first.url);
    return <MarkdownImageBlock src={src} alt={first.alt ?? ""} openUrl={href} />;
  }
  return (
    <MarkdownLink href={href} dir={nodeDirection(link)}>
      {renderInline(link.children, piece, true)}
    </MarkdownLink>
  );
}
