import type { Nodes, RootContent } from "mdast";
import { fromMarkdown } from "mdast-util-from-markdown";
import { gfmFromMarkdown } from "mdast-util-gfm";
import { mathFromMarkdown } from "mdast-util-math";
import { gfm } from "micromark-extension-gfm";
import { math } from "micromark-extension-math";
import type { Extension } from "micromark-util-types";
import { emphasisInCjk } from "./emphasis-in-cjk";
import { pathEscapes } from "./path-escapes";

/**
 * Lines of HTML are read like any other line, and the tags in them stay text: an opening tag or "<!--" that nothing
 * closes would otherwise take the rest of the message out of markdown.
 */
const htmlIsText: Extension = { disable: { null: ["htmlFlow"] } };

// One "~" stands for "about" in many languages.
const github = gfm({ singleTilde: false });
const syntax = [github, emphasisInCjk(github.text), math(), htmlIsText];
const tree = [gfmFromMarkdown(), mathFromMarkdown(), pathEscapes];

export function parseMarkdown(text: string): readonly RootContent[] {
  return fromMarkdown(text, { extensions: syntax, mdastExtensions: tree }).children;
}

/** The node and all that it holds, in the order of the text. */
export function withDescendants(node: Nodes): Nodes[] {
  return "children" in node ? [node, ...node.children.flatMap(withDescendants)] : [node];
}
