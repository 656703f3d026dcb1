import type { List, ListItem } from "mdast";
import type { CompileContext, Extension } from "mdast-util-from-markdown";
import type { Token } from "micromark-util-types";
import { beginsWithMonth } from "./german-dates";

declare module "mdast" {
  interface ListItemData {
    /** The number that a numbered item is written with. */
    number?: number;
  }
}

/**
 * Keeps the number of each list item as written. Browsers count on from the first one, and would show 3, 7 and 12 as 3,
 * 4 and 5.
 */
export const itemNumberExtension: Extension = { enter: { listItemValue: keepNumber } };

function keepNumber(this: CompileContext, token: Token): void {
  const [list, item] = this.stack.slice(-2);
  if (list?.type !== "list" || item?.type !== "listItem") return;
  const number = Number.parseInt(this.sliceSerialize(token), 10);
  item.data = { number };
  if (this.data.expectingFirstListItemValue) list.start = number;
  this.data.expectingFirstListItemValue = undefined;
}

/**
 * The `value` attribute of a list item. Undefined if browsers should count the item: a first item with the number 1, or
 * a list whose items are all written as "1.". Other repeated numbers are kept, as in a ranking with two first places,
 * and so are those of dates, such as "1. Januar" and "1. April".
 */
export function itemValue({ children }: List, index: number): number | undefined {
  const number = children[index]?.data?.number;
  const isCounted = number === 1 && (index === 0 || children.every((item) => item.data?.number === 1 && !isDate(item)));
  return isCounted ? undefined : number;
}

function isDate({ children: [block] }: ListItem): boolean {
  const text = block?.type === "paragraph" && block.children[0];
  return text && text.type === "text" ? beginsWithMonth(text.value) : false;
}
