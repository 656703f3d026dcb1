import type { Nodes } from "mdast";

/** What a person reads of a node: no markup, and formulas as they were written. */
export function plainText(node: Nodes): string {
  if (node.type === "break") return "\n";
  if ("value" in node) return node.value;
  if (node.type === "image" || node.type === "imageReference") return node.alt ?? "";
  return "children" in node ? node.children.map(plainText).join("") : "";
}
