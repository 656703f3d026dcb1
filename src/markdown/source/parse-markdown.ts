import { githubSyntax } from "@shared/markdown/github-syntax";
import type { Nodes, RootContent } from "mdast";
import { fromMarkdown } from "mdast-util-from-markdown";
import { gfmFromMarkdown } from "mdast-util-gfm";
import { mathFromMarkdown } from "mdast-util-math";
import { math } from "micromark-extension-math";
import type { ConstructRecord, Extension } from "micromark-util-types";
import { itemNumberExtension } from "./item-numbers";
import { letterBlankExtension } from "./letter-blanks";
import { pathEscapeExtension } from "./path-escapes";

const syntax = [...githubSyntax, math()];
const tree = [gfmFromMarkdown(), mathFromMarkdown(), pathEscapeExtension, itemNumberExtension, letterBlankExtension];

export function parseMarkdown(text: string, { hasMath = true } = {}): readonly RootContent[] {
  if (hasMath && !BARE_ADDRESS_PATTERN.test(text)) return fromMarkdown(text, withoutAddresses).children;
  return fromMarkdown(text, { extensions: hasMath ? syntax : githubSyntax, mdastExtensions: tree }).children;
}

const BARE_ADDRESS_PATTERN = /@|:\/\/|www\./i;

/**
 * Parser options for texts without bare URLs and email addresses. Looking for these is slow, because the parser tries
 * each word as an email address.
 */
const withoutAddresses = {
  extensions: syntax.map(({ text = {}, ...others }): Extension => {
    const isAddress = (constructs: ConstructRecord[string]) =>
      [constructs ?? []].flat().some(({ name }) => name?.endsWith("Autolink"));
    return {
      ...others,
      text: Object.fromEntries(Object.entries(text).filter(([, constructs]) => !isAddress(constructs))),
    };
  }),
  mdastExtensions: tree.flat().map((extension) => ({ ...extension, transforms: [] })),
};

/** The node and all its descendants, in document order. */
export function withDescendants(node: Nodes): Nodes[] {
  return "children" in node ? [node, ...node.children.flatMap(withDescendants)] : [node];
}
