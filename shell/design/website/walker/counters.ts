import { childElements } from "./child-elements";
import type { PseudoSide } from "./pseudo-content";

interface Counter {
  /** The element whose children share the counter. */
  readonly scope: Element | null;
  value: number;
}

export type CounterValues = Readonly<Record<PseudoSide, ReadonlyMap<Element, ReadonlyMap<string, number>>>>;

/** Computes the values of all CSS counters at each pseudo-element with a counter, as browsers have no API for them. */
export function readCounters(root: Element): CounterValues {
  const values = { "::before": new Map(), "::after": new Map() };
  /** The counters that are in scope, from the outermost to the innermost, by name. */
  const open = new Map<string, Counter[]>();

  function apply(style: CSSStyleDeclaration, scope: Element | null): void {
    for (const [name, value] of namedNumbers(style.counterReset)) {
      const counters = open.get(name) ?? [];
      if (counters.at(-1)?.scope === scope) counters.pop(); // An earlier sibling has created it.
      open.set(name, [...counters, { scope, value }]);
    }
    for (const [name, value] of namedNumbers(style.counterIncrement)) changeCounter(name, scope, (old) => old + value);
    for (const [name, value] of namedNumbers(style.counterSet)) changeCounter(name, scope, () => value);
  }
  function changeCounter(name: string, scope: Element | null, change: (value: number) => number): void {
    const counter = open.get(name)?.at(-1);
    if (counter) counter.value = change(counter.value);
    else open.set(name, [{ scope, value: change(0) }]);
  }
  function readPseudoElement(element: Element, side: PseudoSide): void {
    const style = getComputedStyle(element, side);
    if (style.content === "none" || style.display === "none") return;
    apply(style, element);
    if (!style.content.includes("counter")) return;
    const current = [...open].flatMap(([name, counters]) =>
      counters.slice(-1).map(({ value }) => [name, value] as const),
    );
    values[side].set(element, new Map(current));
  }
  function visit(element: Element): void {
    const style = getComputedStyle(element);
    if (style.display === "none") return;
    apply(style, element.parentElement);
    readPseudoElement(element, "::before");
    for (const child of childElements(element)) visit(child);
    readPseudoElement(element, "::after");
    for (const counters of open.values()) while (counters.at(-1)?.scope === element) counters.pop();
  }
  visit(root);
  return values;
}

/** Parses the computed value of a counter property, such as "chapter 1 section 0". */
function namedNumbers(css: string): (readonly [name: string, value: number])[] {
  return Array.from(css.matchAll(/(\S+) (-?\d+)/g), ([, name = "", value]) => [name, Number(value)] as const);
}
