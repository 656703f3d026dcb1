import { createRequire } from "node:module";
import { fromMarkdown } from "mdast-util-from-markdown";
import type { ReactNode } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { createMarkdownRenderer } from "./render/markdown-renderer";
import { joinParts, renderBlocks } from "./render/render-blocks";
import { itemNumberExtension } from "./source/item-numbers";
import { withDescendants } from "./source/parse-markdown";

interface Example {
  readonly number: number;
  readonly markdown: string;
}

const examples: readonly Example[] = createRequire(import.meta.url)("commonmark-spec").tests;

/** The examples that our extensions of CommonMark render differently on purpose. */
const DEVIATIONS = {
  escapedBracketsAreMath: [12],
  asterisksInWordsMultiply: [356, 429],
  bareAddressesAreLinks: [602, 606, 608, 611, 612],
  wordsAreNotAddresses: [194, 203, 204],
};

/**
 * Renders a text with the app's components, but from a single strict CommonMark parse. Returns undefined if it contains
 * an HTML block, because the app shows those as text.
 */
function renderStrictly(text: string): ReactNode | undefined {
  const root = fromMarkdown(text, { mdastExtensions: [itemNumberExtension] });
  const all = withDescendants(root);
  const hasHtmlBlock = all.some(
    (node) =>
      ["root", "blockquote", "listItem"].includes(node.type) &&
      "children" in node &&
      node.children.some(({ type }) => type === "html"),
  );
  if (hasHtmlBlock) return undefined;
  const definitions = all.filter((node) => node.type === "definition").toReversed();
  const addresses = new Map(definitions.map(({ identifier, url }) => [identifier, url]));
  return renderBlocks({ nodes: root.children, addresses, text }, "0").map((block) => joinParts([block]));
}

test("the examples of CommonMark render as specified", () => {
  const differing = examples.filter(({ markdown }) => {
    const text = markdown.replaceAll("→", "\t");
    const expected = renderStrictly(text);
    return expected && renderToStaticMarkup(createMarkdownRenderer()(text, false)) !== renderToStaticMarkup(expected);
  });
  expect(differing.map(({ number }) => number)).toEqual(
    Object.values(DEVIATIONS)
      .flat()
      .toSorted((one, other) => one - other),
  );
});
