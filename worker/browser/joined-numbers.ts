import type { Frame } from "playwright-core";

/**
 * Returns a function that separates numbers in texts of the page: `innerText` joins those that users see apart. Without
 * it, a bot would read €1799 for "€17⁹⁹", and 215.00 for "2 15.00", a quantity and its price with a margin between them.
 */
export async function findJoinedNumbers(frame: Frame): Promise<(text: string) => string> {
  const numbers = new Map(await frame.evaluate(findInDocument));
  if (numbers.size === 0) return (text) => text;
  const joined = Array.from(numbers.keys(), (text) => text.replace(/[^\p{L}\d]/gu, "\\$&")).join("|");
  // Do not match a part of another number, such as the 11 in 11.50.
  const pattern = new RegExp(`(?<!\\d[.,:/-]?)(?:${joined})(?![.,:/-]?\\d)`, "g");
  return (text) => text.replace(pattern, (found) => numbers.get(found) ?? found);
}

/**
 * Returns the words with several numbers, as `innerText` has them and as users see them. Omits those that the page also
 * contains as ordinary words. Runs in the page.
 */
function findInDocument(): [joined: string, shown: string][] {
  const RAISED = "⁰¹²³⁴⁵⁶⁷⁸⁹";
  const MIN_GAP_PX = 3;
  const range = document.createRange();
  const found = new Map<string, string>();
  const others: string[] = [];
  const nodes = document.createTreeWalker(document, NodeFilter.SHOW_TEXT);
  /** The text since the last space. */
  let word = { joined: "", shown: "" };
  let before: Node | undefined;
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    const text = node.nodeValue ?? "";
    if (node.parentElement?.matches("script, style")) continue;
    // Shops often hide the decimal point of a price.
    if (text.length === 1 && !node.parentElement?.checkVisibility()) continue;
    const [start = ""] = /^\S{1,20}/.exec(text) ?? [];
    const hasNumbers = /\d$/.test(word.joined) && /^[-−]?\d/.test(start);
    const shown = hasNumbers && before && showAfter(before, node, start);
    if (shown) word = { joined: word.joined + start, shown: word.shown + shown };
    else startWord(start);
    if (start !== text) {
      const [end = ""] = /\S{1,20}$/.exec(text.slice(start.length)) ?? [];
      others.push(text.slice(start.length, text.length - end.length));
      startWord(end);
    }
    before = node;
  }
  startWord("");
  const ordinary = new Set(others.flatMap((text) => text.split(/\s+/)).map(withoutPunctuation));
  return [...found].filter(([joined]) => !ordinary.has(withoutPunctuation(joined)));

  /** Records the last word and starts the next one. */
  function startWord(next: string): void {
    const { joined, shown } = word;
    if (joined === shown) others.push(joined);
    // Keep a word unchanged if it stands for different numbers, such as 1 and 15, and 11 and 5.
    else found.set(joined, (found.get(joined) ?? shown) === shown ? shown : joined);
    word = { joined: next, shown: next };
  }

  /** Returns a number as users see it after the text before it; undefined if `innerText` does not join the two. */
  function showAfter(before: Node, node: Node, number: string): string | undefined {
    if (!isInline(before, node) || !isInline(node, before)) return undefined;
    const [last, next] = [linesOf(before).at(-1), linesOf(node)[0]];
    if (!last || !next || next.top >= last.bottom || next.bottom <= last.top) return undefined;
    const gap = next.left - last.right;
    const isSmaller = sizeOf(node) < 0.9 * sizeOf(before) && !node.parentElement?.closest("sub");
    if (isSmaller && Math.abs(gap) < 5)
      return number.replace(/^[-−]?\d{1,4}(?!\d)/, (digits) =>
        digits.replace(/[-−]/, "⁻").replace(/\d/g, (digit) => RAISED.charAt(Number(digit))),
      );
    return gap < MIN_GAP_PX ? number : ` ${number}`;
  }

  /** Whether a text is in the same line box as another one, not in a table cell or block of its own. */
  function isInline({ parentElement }: Node, other: Node): boolean {
    for (let part = parentElement; part && !part.contains(other); part = part.parentElement)
      if (!/^(inline|contents)/.test(getComputedStyle(part).display)) return false;
    return true;
  }

  function withoutPunctuation(text: string): string {
    return text.replace(/^[^\p{L}\p{N}\p{Sc}]+|[^\p{L}\p{N}]+$/gu, "");
  }

  function linesOf(text: Node): DOMRect[] {
    range.selectNode(text);
    return [...range.getClientRects()];
  }

  function sizeOf({ parentElement }: Node): number {
    return parentElement ? Number.parseFloat(getComputedStyle(parentElement).fontSize) : 0;
  }
}
