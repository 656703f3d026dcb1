import type { Link, ListItem, Nodes, PhrasingContent, RootContent, Table } from "mdast";
import { Fragment, type ReactNode, useMemo } from "react";
import { memo } from "@/lib/language/use-language";
import { itemValue, markdownUrlTransform, parseMarkdownText } from "@/markdown";
import { classNames } from "@/ui/class-names";
import { linkMentions, MENTION_LINK_PREFIX, type MentionTarget, type RoomMention } from "./link-mentions";

export interface RoomMarkdownProps {
  readonly text: string;
  /** Everyone that the text can mention. "@everyone" needs no target. Must be memoised. */
  readonly targets?: readonly MentionTarget[];
  readonly className?: string;
}

/**
 * Renders the markdown of a room's message. The text comes from other people and their bots, so it must not load or run
 * anything: images are replaced by their description, HTML is shown as text, and links open outside the app.
 */
export const RoomMarkdown = memo(function RoomMarkdown({ text, targets = NOBODY, className }: RoomMarkdownProps) {
  const blocks = useMemo(() => {
    const { source, mentions } = linkMentions(text, targets);
    return renderNodes(parseMarkdownText(source), mentions);
  }, [text, targets]);
  return (
    <div className={classNames("room-md wrap-anywhere grid min-w-0 grid-cols-1 gap-1.5 text-base/relaxed", className)}>
      {blocks}
    </div>
  );
});

const NOBODY: readonly MentionTarget[] = [];

type Mentions = readonly RoomMention[];

function renderNodes(nodes: readonly Nodes[], mentions: Mentions): ReactNode[] {
  return nodes.map((node, index) => {
    // biome-ignore lint/suspicious/noArrayIndexKey: markdown nodes have no identity besides their order
    return <Fragment key={index}>{renderNode(node, mentions)}</Fragment>;
  });
}

function renderNode(node: Nodes, mentions: Mentions): ReactNode {
  const children = (parent: { readonly children: readonly (RootContent | PhrasingContent)[] }) =>
    renderNodes(parent.children, mentions);
  switch (node.type) {
    case "text":
    case "html": // shown as text, because it is often not a tag, as in "Array<string>"
      return withLineBreaks(node.value);
    case "break":
      return <br />;
    case "strong":
      return <strong className="font-semibold">{children(node)}</strong>;
    case "emphasis":
      return <em>{children(node)}</em>;
    case "delete":
      return <del>{children(node)}</del>;
    case "inlineCode":
      return <code className="rounded-xs bg-inset px-1 py-px font-mono text-[0.9em]">{node.value}</code>;
    case "link":
      return renderLink(node, mentions);
    case "image":
      return (
        <span title={node.url} className="text-ink-secondary">
          {node.alt || node.url}
        </span>
      );
    case "paragraph":
      return <p>{children(node)}</p>;
    case "heading":
      return <p className="mt-1 font-semibold first:mt-0">{children(node)}</p>;
    case "blockquote":
      return <blockquote className="grid gap-1.5 border-s-2 ps-3 text-ink-secondary">{children(node)}</blockquote>;
    case "list": {
      const items = node.children.map((item, index) => {
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: list items have no identity besides their order
          <li key={index} value={itemValue(node, index)}>
            {renderItem(item, mentions)}
          </li>
        );
      });
      return node.ordered ? (
        <ol start={node.start ?? 1} className="list-decimal ps-6">
          {items}
        </ol>
      ) : (
        <ul className="list-disc ps-5">{items}</ul>
      );
    }
    case "code":
      return (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls a wide block
        <pre tabIndex={0} className="overflow-x-auto rounded-md bg-inset px-3 py-2 font-mono text-sm">
          {node.value}
        </pre>
      );
    case "thematicBreak":
      return <hr className="border-hairline" />;
    case "table":
      return renderTable(node, mentions);
    case "footnoteReference":
      return `[^${node.label ?? node.identifier}]`;
    case "footnoteDefinition":
      return (
        <div className="flex gap-1.5 text-ink-secondary">
          {`[^${node.label ?? node.identifier}]`}
          <div className="grid gap-1.5">{children(node)}</div>
        </div>
      );
    case "imageReference":
      return node.alt;
    default:
      return null; // the definitions of links are not rendered
  }
}

function withLineBreaks(text: string): ReactNode {
  const [first, ...others] = text.split("\n");
  if (others.length === 0) return text;
  return (
    <>
      {first}
      {others.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity besides their order
        <Fragment key={index}>
          <br />
          {line}
        </Fragment>
      ))}
    </>
  );
}

function renderLink({ url, children }: Link, mentions: Mentions): ReactNode {
  const content = renderNodes(children, mentions);
  if (url.startsWith(MENTION_LINK_PREFIX)) {
    const mention = mentions[Number(url.slice(MENTION_LINK_PREFIX.length))];
    if (!mention) return content;
    const look = mention.self ? "bg-warning/12 text-warning" : "bg-accent/12 text-accent-text";
    return (
      <span title={`@${mention.token}`} className={classNames("rounded-xs px-0.5 font-medium", look)}>
        {mention.label}
      </span>
    );
  }
  const href = markdownUrlTransform(url);
  if (!/^(?:https?|mailto):/i.test(href)) return content;
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className="text-accent-text underline decoration-accent-text/40 underline-offset-3 hover:decoration-accent-text"
    >
      {content}
    </a>
  );
}

function renderItem({ checked, children }: ListItem, mentions: Mentions): ReactNode {
  const mark = typeof checked === "boolean" ? `${checked ? "☑" : "☐"} ` : "";
  const [first, ...others] = children;
  // Omit the paragraph element, so that the text stays on the line of the list marker.
  const text =
    first?.type === "paragraph" ? renderNodes(first.children, mentions) : first && renderNode(first, mentions);
  return (
    <>
      {mark}
      {text}
      {renderNodes(others, mentions)}
    </>
  );
}

function renderTable({ children: rows }: Table, mentions: Mentions): ReactNode {
  return (
    <div className="overflow-x-auto">
      <table className="wrap-break-word border-collapse text-sm">
        <tbody>
          {rows.map((row, rowIndex) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows have no identity besides their order
            <tr key={rowIndex}>
              {row.children.map((cell, index) => {
                const Cell = rowIndex === 0 ? "th" : "td";
                return (
                  <Cell
                    // biome-ignore lint/suspicious/noArrayIndexKey: cells have no identity besides their order
                    key={index}
                    className={classNames("border px-2 py-1 text-start", rowIndex === 0 && "font-semibold")}
                  >
                    {renderNodes(cell.children, mentions)}
                  </Cell>
                );
              })}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
