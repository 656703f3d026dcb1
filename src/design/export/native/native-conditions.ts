/* The conditions in exported native code, which SwiftUI and Compose write in the same way. */
import type { CodeLayer, ComponentVariant } from "../code-layer";
import { codeBlock, INDENT } from "./native-style";

export interface ConditionSyntax {
  ifStatement(condition: string): string;
  string(text: string): string;
  /** Returns the condition that a slot has content, and the code that renders this content. */
  slot(identifier: string): { readonly condition: string; readonly content: string };
}

type WriteLayer = (layer: CodeLayer, indent: string) => string;

/**
 * Writes a layer with the conditions for the parameters that hide or replace it. A hidden layer results in an empty
 * text. For example, in Compose:
 *
 *   if (showIcon) {
 *       if (icon != null) {
 *           icon()
 *       } else {
 *           … the layer itself …
 *       }
 *   }
 */
export function conditionalLayer(layer: CodeLayer, indent: string, syntax: ConditionSyntax, write: WriteLayer): string {
  const { show, slot, ...code } = layer.code ?? {};
  const inner = indent + INDENT;
  if (layer.hidden) return "";
  if (show) {
    const shown = { ...layer, code: { ...code, ...(slot && { slot }) } };
    return codeBlock(syntax.ifStatement(show), [conditionalLayer(shown, inner, syntax, write)], indent);
  }
  if (!slot) return write(layer, indent);
  const { condition, content } = syntax.slot(slot);
  const branch = { condition, content: inner + content };
  return ifElse([branch], write({ ...layer, code }, inner), indent, syntax);
}

/** Writes the variants of a component. The first one is used if the conditions of no other variant are met. */
export function conditionalVariants(
  [first, ...others]: readonly ComponentVariant[],
  indent: string,
  syntax: ConditionSyntax,
  write: WriteLayer,
): string {
  if (!first) return "";
  if (others.length === 0) return write(first.root, indent);
  const branches = others.map(({ root, conditions }) => ({
    condition: conditions.map(({ identifier, value }) => `${identifier} == ${syntax.string(value)}`).join(" && "),
    content: write(root, indent + INDENT),
  }));
  return ifElse(branches, write(first.root, indent + INDENT), indent, syntax);
}

/** Formats "if … else if … else …". The contents must already be indented. */
function ifElse(
  branches: readonly { readonly condition: string; readonly content: string }[],
  otherwise: string,
  indent: string,
  syntax: ConditionSyntax,
): string {
  const tested = branches.flatMap(({ condition, content }, index) => [
    `${indent}${index > 0 ? "} else " : ""}${syntax.ifStatement(condition)} {`,
    content,
  ]);
  return [...tested, `${indent}} else {`, otherwise, `${indent}}`].join("\n");
}
