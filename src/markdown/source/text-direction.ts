import type { Nodes } from "mdast";

export type Direction = "ltr" | "rtl";

const RIGHT_TO_LEFT_PATTERN = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;

/** The direction of the text's first letter. */
function textDirection(text: string): Direction {
  const [letter] = /\p{L}/u.exec(text) ?? [""];
  return RIGHT_TO_LEFT_PATTERN.test(letter) ? "rtl" : "ltr";
}

/** The direction of a node's text, ignoring code. */
export function nodeDirection(node: Nodes): Direction {
  return textDirection(textUpToFirstLetter(node));
}

/** Collects text only until it contains a letter, so that a long list is not traversed in full. */
function textUpToFirstLetter(node: Nodes): string {
  if (node.type === "text") return node.value;
  if (!("children" in node)) return "";
  let text = "";
  for (const child of node.children) {
    text += textUpToFirstLetter(child);
    if (/\p{L}/u.test(text)) break;
  }
  return text;
}
