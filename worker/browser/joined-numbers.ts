import type { Frame } from "playwright-core";

/** Matches a number with its separators, such as "1,203.50". Also matches times and dates as a whole. */
const NUMBER = "\\d+(?:[.,:/−-]\\d+)*";

/**
 * Returns a function that separates numbers in texts of the page, because `innerText` joins numbers that users see
 * apart. Without it, a bot would read €1799 for "€17⁹⁹", and 215.00 for "2 15.00", a quantity beside a price.
 */
export async function findJoinedNumbers(frame: Frame): Promise<(text: string) => string> {
  const numbers = new Map(await frame.evaluate(findInDocument, NUMBER));
  return (text) => text.replace(new RegExp(`\\p{Sc}?${NUMBER}`, "gu"), (number) => numbers.get(number) ?? number);
}

/**
 * Returns the joined numbers, as `innerText` has them and as users see them. Omits those that the page also contains as
 * one number. Runs in the page.
 */
function findInDocument(number: string): [joined: string, shown: string][] {
  const RAISED = "⁰¹²³⁴⁵⁶⁷⁸⁹";
  const MIN_GAP_PX = 3;
  const firstNumber = new RegExp(`^[-−]?${number}`);
  /** Includes the currency sign, which distinguishes a price such as €19⁹⁹ from the year 1999. */
  const anyNumber = new RegExp(`\\p{Sc}?${number}`, "gu");
  const range = document.createRange();
  const found = new Map<string, string>();
  const ordinary = new Set<string>();
  const nodes = document.createTreeWalker(document, NodeFilter.SHOW_TEXT);
  /** The numbers at the end of the text so far. */
  let last = { joined: "", shown: "" };
  /** The currency sign at the end of the text so far. */
  let currency = "";
  let before: Node | undefined;
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    const text = node.nodeValue ?? "";
    // Skip hidden texts, such as the decimal point of a price: `innerText` joins the numbers around them.
    if (!node.parentElement?.checkVisibility({ visibilityProperty: true })) continue;
    const [start = ""] = (last.joined && firstNumber.exec(text)) || [];
    const shown = start && before && showAfter(before, node, start);
    if (shown) last = { joined: last.joined + start, shown: last.shown + shown };
    const rest = shown ? text.slice(start.length) : text;
    if (rest) {
      endNumbers();
      const others = (currency + rest).match(anyNumber) ?? [];
      currency = /\p{Sc}$/u.exec(rest)?.[0] ?? "";
      const end = /\d$/.test(rest) ? (others.pop() ?? "") : "";
      last = { joined: end, shown: end };
      for (const other of others) ordinary.add(other);
    }
    before = node;
  }
  endNumbers();
  return [...found].filter(([joined]) => !ordinary.has(joined));

  function endNumbers(): void {
    const { joined, shown } = last;
    // Each number can also be the whole text of a control, such as the link to page 12.
    for (const number of shown.split(" ")) ordinary.add(number);
    // Keep a joined number that stands for different ones in the page, such as "1 15" and "11 5".
    found.set(joined, (found.get(joined) ?? shown) === shown ? shown : joined);
  }

  /**
   * Returns a number as users see it beside the text before it: raised, after a space, or unchanged. Returns undefined
   * if `innerText` does not join the two.
   */
  function showAfter(before: Node, node: Node, number: string): string | undefined {
    if (!isInline(before, node) || !isInline(node, before)) return undefined;
    const [last, next] = [linesOf(before).at(-1), linesOf(node)[0]];
    if (!last || !next || next.top >= last.bottom || next.bottom <= last.top) return undefined;
    const gap = next.left - last.right;
    const isSmaller = sizeOf(node) < 0.9 * sizeOf(before) && !node.parentElement?.closest("sub");
    if (isSmaller && Math.abs(gap) < MIN_GAP_PX && /^[-−]?\d{1,4}$/.test(number))
      return number.replace(/[-−]/, "⁻").replace(/\d/g, (digit) => RAISED.charAt(Number(digit)));
    return gap < MIN_GAP_PX ? number : ` ${number}`;
  }

  /** Whether a text is in the same line box as another one, not in a table cell or block of its own. */
  function isInline({ parentElement }: Node, other: Node): boolean {
    for (let part = parentElement; part && !part.contains(other); part = part.parentElement)
      if (!/^(inline|contents)/.test(getComputedStyle(part).display)) return false;
    return true;
  }

  function linesOf(text: Node): DOMRect[] {
    range.selectNode(text);
    return [...range.getClientRects()];
  }

  function sizeOf({ parentElement }: Node): number {
    return parentElement ? Number.parseFloat(getComputedStyle(parentElement).fontSize) : 0;
  }
}
