import { githubSyntax } from "@shared/markdown/github-syntax";
import type { Nodes, RootContent } from "mdast";
import { fromMarkdown } from "mdast-util-from-markdown";
import { gfmFromMarkdown } from "mdast-util-gfm";
import { mathFromMarkdown } from "mdast-util-math";
import { math } from "micromark-extension-math";
import type { Extension } from "micromark-util-types";
import { addressDefinitions } from "./address-definitions";
import { itemNumberExtension } from "./item-numbers";
import { letterBlankExtension } from "./letter-blanks";
import { pathEscapeExtension } from "./path-escapes";

/** Disables HTML blocks. An unclosed tag or "<!--" would otherwise turn off Markdown for the rest of the message. */
const htmlIsText: Extension = { disable: { null: ["htmlFlow"] } };

const syntaxWithoutMath = [...githubSyntax, htmlIsText, addressDefinitions];
const syntax = [...syntaxWithoutMath, math()];
const tree = [gfmFromMarkdown(), mathFromMarkdown(), pathEscapeExtension, itemNumberExtension, letterBlankExtension];

export function parseMarkdown(text: string, { hasMath = true } = {}): readonly RootContent[] {
  const extensions = hasMath ? syntax : syntaxWithoutMath;
  return fromMarkdown(text, { extensions, mdastExtensions: tree }).children;
}

/** The node and all its descendants, in document order. */
export function withDescendants(node: Nodes): Nodes[] {
  return "children" in node ? [node, ...node.children.flatMap(withDescendants)] : [node];
}
