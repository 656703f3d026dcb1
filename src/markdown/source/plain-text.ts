import type { Nodes } from "mdast";

/** A node's text without markup. Formulas stay as TeX source. */
export function plainText(node: Nodes): string {
  if (node.type === "break") return "\n";
  if ("value" in node) return node.value;
  if (node.type === "image" || node.type === "imageReference") return node.alt ?? "";
  return "children" in node ? node.children.map(plainText).join("") : "";
}
