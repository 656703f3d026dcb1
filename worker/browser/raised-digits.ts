import type { Frame } from "playwright-core";

/**
 * Returns a function that restores raised digits in texts of the page, such as "€17⁹⁹" and "10¹³". `innerText` joins them
 * with the digits before them, so a bot would read €1799 and 1013.
 */
export async function readRaisedDigits(frame: Frame): Promise<(text: string) => string> {
  const numbers = new Map(await frame.evaluate(findRaisedDigits));
  if (numbers.size === 0) return (text) => text;
  const joined = Array.from(numbers.keys(), (text) => text.replace(/[^\p{L}\d]/gu, "\\$&")).join("|");
  const pattern = new RegExp(`(?<!\\d)(?:${joined})(?!\\d)`, "g");
  return (text) => text.replace(pattern, (found) => numbers.get(found) ?? found);
}

/**
 * Returns the numbers whose last digits are smaller, as `innerText` has them and with raised digits. Omits those that the
 * page also contains as ordinary numbers. Runs in the page.
 */
function findRaisedDigits(): [joined: string, raised: string][] {
  const RAISED = "⁰¹²³⁴⁵⁶⁷⁸⁹";
  const range = document.createRange();
  const found = new Map<string, string>();
  const nodes = document.createTreeWalker(document, NodeFilter.SHOW_TEXT);
  const others: string[] = [];
  let before: Node | undefined;
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    const text = node.nodeValue ?? "";
    if (node.parentElement?.matches("script, style")) continue;
    // Shops often hide the decimal point of a price.
    if (text.length === 1 && !node.parentElement?.checkVisibility()) continue;
    const [start] = /\S*\d$/.exec(before?.nodeValue?.slice(-20) ?? "") ?? [];
    const [end] = /^[-−]?\d{1,4}(?!\d)/.exec(text) ?? [];
    if (start && end && before && isSmallerBeside(node, before)) {
      found.set(start + end, start + end.replace(/[-−]/, "⁻").replace(/\d/g, (digit) => RAISED.charAt(Number(digit))));
      others.push(others.pop()?.slice(0, -start.length) ?? "", text.slice(end.length));
    } else others.push(text);
    before = node;
  }
  const otherText = others.join("\n");
  const otherNumbers = new Set(otherText.match(/\d+/g)); // much faster than a search for each number
  const isOrdinary = (number: string) => otherNumbers.has(/\d+$/.exec(number)?.[0] ?? "") && otherText.includes(number);
  return [...found].filter(([joined]) => !isOrdinary(joined));

  function isSmallerBeside(node: Node, before: Node): boolean {
    const [last, next] = [linesOf(before).at(-1), linesOf(node)[0]];
    if (!last || !next || node.parentElement?.closest("sub")) return false;
    const isBeside = Math.abs(next.left - last.right) < 5 && next.top < last.bottom && next.bottom > last.top;
    return isBeside && sizeOf(node) < 0.9 * sizeOf(before);
  }

  function linesOf(text: Node): DOMRect[] {
    range.selectNode(text);
    return [...range.getClientRects()];
  }

  function sizeOf({ parentElement }: Node): number {
    return parentElement ? Number.parseFloat(getComputedStyle(parentElement).fontSize) : 0;
  }
}
