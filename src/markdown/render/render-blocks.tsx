import type { BlockContent, DefinitionContent, ListItem, Nodes, RootContent, Table, TableRow } from "mdast";
import type { ReactElement, ReactNode } from "react";
import { classNames } from "@/ui/class-names";
import { CodeBlock } from "../code/code-block";
import { Formula } from "../components/formula";
import { MarkdownTable } from "../components/markdown-table";
import { TaskBox } from "../components/task-box";
import { itemValue } from "../source/item-numbers";
import type { ParsedPiece } from "../source/parse-piece";
import { type Direction, nodeDirection } from "../source/text-direction";
import { renderInline } from "./render-inline";

/** A rendered block. Lists and tables are not assembled yet, because the next piece may continue them. */
export type RenderedBlock =
  | { readonly kind: "block"; readonly element: ReactNode }
  | {
      readonly kind: "list";
      readonly key: string;
      /** The item marker, without its number. A different marker starts a new list. */
      readonly mark: string;
      readonly firstNumber: number;
      readonly lastNumber: number;
      readonly dir: Direction;
      readonly items: readonly ReactElement[];
    }
  | {
      readonly kind: "table";
      readonly key: string;
      readonly dir: Direction;
      readonly head: ReactElement;
      readonly rows: readonly ReactElement[];
      readonly cells: readonly (readonly string[])[];
    };

/** Renders a piece's top-level blocks. `key` keeps React keys unique across pieces. */
export function renderBlocks(piece: ParsedPiece, key: string): RenderedBlock[] {
  return piece.nodes.map((node, index) => renderBlock(node, piece, `${key}.${index}`));
}

/** Assembles the parts of one block, which may come from several pieces, into an element. */
export function joinParts(parts: readonly RenderedBlock[]): ReactNode {
  const [first] = parts;
  if (first?.kind === "list") {
    const items = parts.flatMap((part) => (part.kind === "list" ? part.items : []));
    if (/^[-+*]/.test(first.mark)) {
      return (
        <ul key={first.key} dir={first.dir} className={classNames("list-disc ps-5 marker:text-ink-tertiary", ITEMS)}>
          {items}
        </ul>
      );
    }
    const isWide = first.firstNumber + items.length > 100;
    const look = classNames("list-decimal marker:text-ink-secondary", isWide ? "ps-9" : "ps-6", ITEMS);
    return (
      <ol key={first.key} dir={first.dir} start={first.firstNumber} className={look}>
        {items}
      </ol>
    );
  }
  if (first?.kind === "table") {
    const tables = parts.filter((part) => part.kind === "table");
    return (
      <MarkdownTable
        key={first.key}
        dir={first.dir}
        head={first.head}
        rows={tables.flatMap(({ rows }) => rows)}
        cells={() => tables.flatMap(({ cells }, index) => (index === 0 ? cells : cells.slice(1)))}
      />
    );
  }
  return first?.element;
}

const ITEMS = "grid grid-cols-1 gap-1";

/** An item that starts with a word of the other direction stays beside its marker. */
const ITEM_CONTENT =
  "grid grid-cols-1 gap-2 [&>p+:is(ul,ol)]:-mt-1 [&>p]:justify-self-start [&>p]:[text-align:-webkit-match-parent]";

const HEADINGS = {
  1: "text-2xl font-semibold",
  2: "text-xl font-semibold",
  3: "text-lg font-semibold",
  4: "text-lg font-medium",
  5: "text-base font-semibold",
  6: "text-base font-semibold text-ink-secondary",
} as const;

function renderBlock(node: RootContent, piece: ParsedPiece, key: string): RenderedBlock {
  if (node.type === "list") {
    const written = piece.text.slice(node.position?.start.offset, node.position?.end.offset);
    return {
      kind: "list",
      key,
      mark: /^(?:[-+*]|\d+[.)])/.exec(written)?.[0].replace(/\d+/, "") ?? "",
      firstNumber: node.start ?? 1,
      lastNumber: node.children.at(-1)?.data?.number ?? 1,
      dir: nodeDirection(node),
      items: node.children.map((item, index) => renderItem(item, itemValue(node, index), piece, `${key}.${index}`)),
    };
  }
  if (node.type === "table") return renderTable(node, piece, key);
  return { kind: "block", element: renderElement(node, piece, key) };
}

function renderElement(node: RootContent, piece: ParsedPiece, key: string): ReactNode {
  switch (node.type) {
    case "paragraph":
      return (
        <p key={key} dir={nodeDirection(node)} className="w-full max-w-160 break-words [justify-self:self-start]">
          {renderInline(node.children, piece)}
        </p>
      );
    case "heading":
      return (
        <p key={key} dir={nodeDirection(node)} className={classNames("mt-1 break-words", HEADINGS[node.depth])}>
          {renderInline(node.children, piece)}
        </p>
      );
    case "blockquote":
      return (
        <blockquote
          key={key}
          dir={nodeDirection(node)}
          className="grid grid-cols-1 gap-2 border-s-2 ps-3 text-ink-secondary"
        >
          {renderChildren(node.children, piece, key)}
        </blockquote>
      );
    case "code":
      if (node.lang === "math") return <Formula key={key} tex={node.value} isDisplay />;
      return <CodeBlock key={key} code={node.value} language={node.lang ?? ""} />;
    case "math":
      return <Formula key={key} tex={node.value} isDisplay />;
    case "thematicBreak":
      return <hr key={key} className="my-1" />;
    case "footnoteDefinition":
      return (
        <div key={key} className="flex gap-1.5 text-base text-ink-secondary">
          <sup className="mt-2">{node.label ?? node.identifier}</sup>
          <div className="grid min-w-0 grid-cols-1 gap-2">{renderChildren(node.children, piece, key)}</div>
        </div>
      );
    default:
      // Definitions render nothing, and the parser produces no other block types.
      return null;
  }
}

function renderChildren(
  nodes: readonly (BlockContent | DefinitionContent)[],
  piece: ParsedPiece,
  key: string,
): ReactNode[] {
  return nodes.map((node, index) => joinParts([renderBlock(node, piece, `${key}.${index}`)]));
}

function renderItem(item: ListItem, value: number | undefined, piece: ParsedPiece, key: string): ReactElement {
  const isTask = typeof item.checked === "boolean";
  return (
    <li key={key} value={value} className={isTask ? "relative ms-0.5 list-none" : "ps-0.5"}>
      {isTask && <TaskBox isDone={item.checked === true} />}
      <div className={ITEM_CONTENT}>{renderChildren(item.children, piece, key)}</div>
    </li>
  );
}

function renderTable(table: Table, piece: ParsedPiece, key: string): RenderedBlock {
  const [head, ...rows] = table.children;
  const width = head?.children.length ?? 0;
  const renderRow = ({ children }: TableRow, index: number) => (
    <tr key={`${key}.${index}`} className="not-first:border-t">
      {children.map((cell, column) => (
        <td
          // biome-ignore lint/suspicious/noArrayIndexKey: the index is the column
          key={column}
          className={classNames(
            "px-3 py-1.25 align-top",
            alignment(table, column),
            AMOUNT.test(plainText(cell)) && "fact",
          )}
        >
          {renderInline(cell.children, piece)}
        </td>
      ))}
      {/* One cell for all that are missing: in a wide table of short rows, there could be millions. */}
      {children.length < width && <td colSpan={width - children.length} />}
    </tr>
  );
  return {
    kind: "table",
    key,
    dir: nodeDirection(table),
    head: (
      <tr>
        {head?.children.map((cell, column) => (
          <th
            // biome-ignore lint/suspicious/noArrayIndexKey: the index is the column
            key={column}
            scope="col"
            className={classNames(
              // `z-1` keeps links in the rows, which are positioned, below the header.
              "sticky top-0 z-1 bg-code px-3 py-1.5 font-semibold text-ink-secondary text-sm/5 shadow-[inset_0_-1px_var(--color-hairline)]",
              alignment(table, column),
            )}
          >
            {renderInline(cell.children, piece)}
          </th>
        ))}
      </tr>
    ),
    rows: rows.map(renderRow),
    cells: table.children.map((row) => row.children.map(plainText)),
  };
}

/**
 * Matches a table cell that holds only a number, with an optional sign, currency or percent sign. Such cells use the
 * monospace font.
 */
const AMOUNT = /^[+\-−±~≈]?\s?[$€£¥]?\s?\d[\d.,\s]*\s?[%€]?$/;

function alignment({ align }: Table, column: number): string {
  const side = align?.[column];
  return side === "right" ? "text-end tabular-nums" : side === "center" ? "text-center" : "text-start";
}

/** A node's text without markup. Formulas stay as TeX source. */
function plainText(node: Nodes): string {
  if (node.type === "break") return "\n";
  if ("value" in node) return node.value;
  if (node.type === "image" || node.type === "imageReference") return node.alt ?? "";
  return "children" in node ? node.children.map(plainText).join("") : "";
}
