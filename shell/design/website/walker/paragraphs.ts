/*
 * An element that holds nothing but inline text becomes one text, whose runs keep their own look.
 */

import type { PageSpan } from "../page-snapshot";
import { isTransparent } from "../paint";
import { cleanText } from "./clean-text";
import type { PseudoElements, PseudoInfo } from "./pseudo-elements";

const INLINE = new Set(
  "a span strong b em i u code small sub sup mark abbr time br s del ins q cite label font kbd var dfn bdi bdo wbr".split(
    " ",
  ),
);
/** A run has a look of its own if one of these differs from the paragraph's. */
const SPAN_LOOK = [
  "font-weight",
  "font-style",
  "font-size",
  "font-family",
  "color",
  "letter-spacing",
  "text-transform",
];
const MAX_TEXT = 20_000;
const MAX_SPANS = 500;
const MAX_HREF = 2000;
const WEB_OR_MAIL = /^(?:https?|mailto):/i;

interface Look {
  readonly style: Readonly<Record<string, string>>;
  readonly href?: string;
}

interface Run {
  text: string;
  readonly look: Look;
  readonly isBreak?: true;
  /** Whether the words come from a pseudo-element. */
  readonly isGenerated?: true;
}

export interface Paragraph {
  readonly text: string;
  readonly spans?: readonly PageSpan[];
}

const NO_LOOK: Look = { style: {} };

export class Paragraphs {
  readonly #pseudo: PseudoElements;
  /** By element: whether it and everything in it is inline text. */
  readonly #inline = new Map<Element, boolean>();

  constructor(pseudo: PseudoElements) {
    this.#pseudo = pseudo;
  }

  /** Whether the elements within an element are all inline text. */
  holdsOnlyText(element: Element): boolean {
    for (const child of element.children) if (!this.#isInlineText(child)) return false;
    return true;
  }

  /** Returns the words of an element that `holdsOnlyText`, or undefined if it is unclear where some of them belong. */
  read(element: Element, shownWords: string): Paragraph | undefined {
    if (element.childElementCount === 0) return { text: shownWords };
    const folds = [...element.querySelectorAll("*")].filter((inner) => this.#pseudo.existOn(inner));
    const styled = this.#readRuns(element, shownWords);
    if (styled) return styled;
    const text = folds.length > 0 ? this.#foldIn(shownWords, folds) : shownWords;
    return text === undefined ? undefined : { text };
  }

  #isInlineText(element: Element): boolean {
    const known = this.#inline.get(element);
    if (known !== undefined) return known;
    const isInline =
      INLINE.has(element.localName) &&
      ["inline", "contents"].includes(getComputedStyle(element).display) &&
      !element.shadowRoot &&
      this.#generated(element).every((info) => info?.inline !== false) &&
      this.holdsOnlyText(element);
    this.#inline.set(element, isInline);
    return isInline;
  }

  #generated(element: Element): [before: PseudoInfo | undefined, after: PseudoInfo | undefined] {
    return [this.#pseudo.of(element, "::before"), this.#pseudo.of(element, "::after")];
  }

  /** Inserts the words of pseudo-elements around the words of their elements. */
  #foldIn(shownWords: string, folds: readonly Element[]): string | undefined {
    let text = shownWords;
    let cursor = 0;
    for (const [index, element] of folds.entries()) {
      const words = shownText(element);
      const start = words ? text.indexOf(words, cursor) : -1;
      if (start < 0) return undefined;
      const [before, after] = this.#generated(element).map((info) => (info?.text ?? "").replace(/\s+/g, " "));
      const end = start + words.length;
      text = text.slice(0, start) + before + words + after + text.slice(end);
      cursor = start + (before?.length ?? 0);
      const next = folds[index + 1];
      if (!next || !element.contains(next)) cursor += words.length + (after?.length ?? 0);
    }
    return text;
  }

  /** Returns undefined if the runs do not spell what the page shows. */
  #readRuns(paragraph: Element, shownWords: string): Paragraph | undefined {
    const style = getComputedStyle(paragraph);
    const runs = collapse(this.#runsOf(paragraph, style), style.whiteSpace.startsWith("pre"));
    const text = runs.map((run) => run.text).join("");
    const written = runs.filter((run) => !run.isGenerated).map((run) => run.text);
    if (!text || text.length > MAX_TEXT || letters(written.join("")) !== letters(shownWords)) return undefined;
    const spans = joinRuns(runs);
    const hasLook = spans.some((span) => span.style || span.href);
    return hasLook && spans.length <= MAX_SPANS ? { text, spans } : { text };
  }

  #runsOf(paragraph: Element, style: CSSStyleDeclaration): Run[] {
    const runs: Run[] = [];
    const visit = (parent: Element, look: Look) => {
      const isVisible = getComputedStyle(parent).visibility === "visible"; // Such as a link that shows on hover.
      for (const node of parent.childNodes) {
        if (node instanceof Text && isVisible) runs.push({ text: node.data, look });
        if (!(node instanceof Element)) continue;
        if (node.localName === "br") {
          runs.push({ text: "\n", look, isBreak: true });
          continue;
        }
        const [before, after] = this.#generated(node).map((info): Run[] =>
          info ? [{ text: info.text, look: { style: ownLook((name) => info.s[name], style) }, isGenerated: true }] : [],
        );
        runs.push(...(before ?? []));
        visit(node, lookOf(node, look, style));
        runs.push(...(after ?? []));
      }
    };
    visit(paragraph, NO_LOOK);
    return runs;
  }
}

/** The text of an element as the page shows it. */
export function shownText(element: Element): string {
  // biome-ignore lint/performance/useDomNodeTextContent: it has the line breaks and the letter case that the page shows.
  return cleanText((element instanceof HTMLElement && element.innerText) || (element.textContent ?? ""));
}

/** The properties whose value is set and differs from the paragraph's. */
function ownLook(
  read: (property: string) => string | undefined,
  paragraph: CSSStyleDeclaration,
): Record<string, string> {
  const own: Record<string, string> = {};
  for (const property of SPAN_LOOK) {
    const value = read(property);
    if (value && value !== paragraph.getPropertyValue(property)) own[property] = value;
  }
  return own;
}

/** Decorations, backgrounds and links also apply to the elements inside. */
function lookOf(element: Element, outer: Look, paragraph: CSSStyleDeclaration): Look {
  const computed = getComputedStyle(element);
  const style = ownLook((property) => computed.getPropertyValue(property), paragraph);
  const lines = `${outer.style["text-decoration"] ?? ""} ${computed.textDecorationLine}`.split(" ");
  const decoration = [...new Set(lines)].filter((line) => line && line !== "none").join(" ");
  if (decoration) style["text-decoration"] = decoration;
  const background = isTransparent(computed.backgroundColor)
    ? outer.style["background-color"]
    : computed.backgroundColor;
  if (background) style["background-color"] = background;
  const href = (element instanceof HTMLAnchorElement && element.href) || outer.href;
  if (!href) return { style };
  return { style: { ...style, color: computed.color, "text-decoration": decoration || "none" }, href };
}

/** Collapses white space across runs as the page does. */
function collapse(runs: readonly Run[], isPreformatted: boolean): Run[] {
  const kept: Run[] = [];
  const trimEnd = (spaces: RegExp) => {
    for (let last = kept.at(-1); last; last = kept.at(-1)) {
      last.text = last.text.replace(spaces, "");
      if (last.text) return;
      kept.pop();
    }
  };
  let previous = "\n";
  for (const run of runs) {
    if (run.isBreak) trimEnd(/ +$/);
    else if (!isPreformatted) {
      run.text = run.text.replace(/[ \t\n\r\f]+/g, " ");
      if (previous === " " || previous === "\n") run.text = run.text.replace(/^ /, "");
    }
    if (!run.text) continue;
    kept.push(run);
    previous = run.text.slice(-1);
  }
  trimEnd(/[ \n]+$/);
  return kept;
}

function joinRuns(runs: readonly Run[]): PageSpan[] {
  const spans: { text: string; look: string; style?: Look["style"]; href?: string }[] = [];
  for (const { text, look } of runs) {
    const href = look.href && WEB_OR_MAIL.test(look.href) ? look.href.slice(0, MAX_HREF) : undefined;
    const key = JSON.stringify([look.style, href]);
    const last = spans.at(-1);
    if (last?.look === key) last.text += text;
    else
      spans.push({
        text,
        look: key,
        ...(Object.keys(look.style).length > 0 && { style: look.style }),
        ...(href && { href }),
      });
  }
  return spans.map(({ look: _look, ...span }) => span);
}

/** The text without white space and letter case, which the page may have changed. */
function letters(text: string): string {
  return text.replace(/\s+/g, "").toLowerCase();
}
