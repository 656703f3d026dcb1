/*
 * An element that contains only inline text becomes a single text layer, whose text runs keep their own style.
 */

import type { PageSpan } from "../page-snapshot";
import { isTransparent } from "../paint";
import { childElements } from "./child-elements";
import { cleanText } from "./clean-text";
import { hasVisibleBox } from "./computed-style";
import type { PseudoElements, PseudoInfo } from "./pseudo-elements";
import { isTextlessFloat } from "./text-regions";

const INLINE = new Set(
  "a span strong b em i u code small sub sup mark abbr time br s del ins q cite label font kbd var dfn bdi bdo wbr".split(
    " ",
  ),
);
/** A text run keeps its own style if one of these properties differs from the paragraph's. */
const SPAN_LOOK = [
  "font-weight",
  "font-style",
  "font-size",
  "font-family",
  "color",
  "letter-spacing",
  "text-transform",
];
/** Less space between two words is hardly visible. */
const MIN_SPACE_PX = 3;
const MAX_TEXT = 20_000;
const MAX_SPANS = 500;
const MAX_HREF = 2000;
const WEB_OR_MAIL = /^(?:https?|mailto):/i;

interface Look {
  readonly style: Readonly<Record<string, string>>;
  readonly href?: string;
  /** The colour that replaces the gradient behind transparent letters, because text runs cannot have a gradient. */
  readonly fill?: string;
}

interface Run {
  text: string;
  readonly look: Look;
  readonly isBreak?: true;
  /** Whether the text comes from a pseudo-element. */
  readonly isGenerated?: true;
}

export interface Paragraph {
  readonly text: string;
  readonly spans?: readonly PageSpan[];
}

const NO_LOOK: Look = { style: {} };

export class Paragraphs {
  readonly #pseudo: PseudoElements;
  /** Cached results of `#isInlineText`, by element. */
  readonly #inline = new Map<Element, boolean>();

  constructor(pseudo: PseudoElements) {
    this.#pseudo = pseudo;
  }

  /** Whether all descendant elements are inline text or floating elements without text. */
  holdsOnlyText(element: Element): boolean {
    for (const child of childElements(element)) if (!this.#isInlineText(child) && !isTextlessFloat(child)) return false;
    return true;
  }

  /**
   * Returns the text runs of an element for which `holdsOnlyText` is true, or undefined if the position of some text is
   * unclear.
   */
  read(element: Element, shownWords: string): Paragraph | undefined {
    const keepsSpaces = getComputedStyle(element).whiteSpace.startsWith("pre");
    if (element.childElementCount === 0 && !keepsSpaces) return { text: shownWords };
    const withPseudoText = [...element.querySelectorAll("*")].filter((inner) => this.#pseudo.hasAny(inner));
    const styled = this.#readRuns(element, shownWords);
    if (styled) return styled;
    const text = withPseudoText.length > 0 ? this.#insertPseudoText(shownWords, withPseudoText) : shownWords;
    return text === undefined ? undefined : { text };
  }

  #isInlineText(element: Element): boolean {
    const known = this.#inline.get(element);
    if (known !== undefined) return known;
    const isInline =
      INLINE.has(element.localName) &&
      ["inline", "contents"].includes(getComputedStyle(element).display) &&
      !element.shadowRoot &&
      this.#pseudoElementsOf(element).every((info) => info?.inline !== false) &&
      this.holdsOnlyText(element);
    this.#inline.set(element, isInline);
    return isInline;
  }

  #pseudoElementsOf(element: Element): [before: PseudoInfo | undefined, after: PseudoInfo | undefined] {
    return [this.#pseudo.describe(element, "::before"), this.#pseudo.describe(element, "::after")];
  }

  /** Inserts the text of pseudo-elements before or after the text of their elements. */
  #insertPseudoText(shownWords: string, withPseudoText: readonly Element[]): string | undefined {
    let text = shownWords;
    let cursor = 0;
    for (const [index, element] of withPseudoText.entries()) {
      const words = displayedText(element);
      const start = words ? text.indexOf(words, cursor) : -1;
      if (start < 0) return undefined;
      const [before, after] = this.#pseudoElementsOf(element).map((info) => (info?.text ?? "").replace(/\s+/g, " "));
      const end = start + words.length;
      text = text.slice(0, start) + before + words + after + text.slice(end);
      cursor = start + (before?.length ?? 0);
      const next = withPseudoText[index + 1];
      if (!next || !element.contains(next)) cursor += words.length + (after?.length ?? 0);
    }
    return text;
  }

  /** Returns undefined if the concatenated runs differ from the displayed text. */
  #readRuns(paragraph: Element, shownWords: string): Paragraph | undefined {
    const style = getComputedStyle(paragraph);
    const runs = collapseWhitespace(this.#runsOf(paragraph, style), style.whiteSpace.startsWith("pre"));
    const text = runs.map((run) => run.text).join("");
    const written = runs.filter((run) => !run.isGenerated).map((run) => run.text);
    if (
      !text ||
      text.length > MAX_TEXT ||
      normalizeForComparison(written.join("")) !== normalizeForComparison(shownWords)
    )
      return undefined;
    const spans = joinRuns(runs);
    const hasLook = spans.some((span) => span.style || span.href);
    return hasLook && spans.length <= MAX_SPANS ? { text, spans } : { text };
  }

  #runsOf(paragraph: Element, style: CSSStyleDeclaration): Run[] {
    const runs: Run[] = [];
    const visit = (parent: Element, look: Look) => {
      // A link may be visible only on hover, for example.
      const isVisible = getComputedStyle(parent).visibility === "visible";
      for (const node of parent.childNodes) {
        if (node instanceof Text && isVisible) runs.push({ text: node.data, look });
        if (!(node instanceof Element) || isTextlessFloat(node)) continue;
        if (node.localName === "br") {
          runs.push({ text: "\n", look, isBreak: true });
          continue;
        }
        const [before, after] = this.#pseudoElementsOf(node).map((info): Run[] =>
          info
            ? [{ text: info.text, look: { style: differingStyle((name) => info.s[name], style) }, isGenerated: true }]
            : [],
        );
        // Without a space, the words on both sides of a margin would become one.
        const space: Run = { text: " ", look, isGenerated: true };
        if (spaceBeside(node, "Left") >= MIN_SPACE_PX) runs.push({ ...space });
        runs.push(...(before ?? []));
        visit(node, lookOf(node, look, style));
        runs.push(...(after ?? []));
        if (spaceBeside(node, "Right") >= MIN_SPACE_PX) runs.push({ ...space });
      }
    };
    visit(paragraph, NO_LOOK);
    return runs;
  }
}

/** Returns the empty space on one side of an inline element. Padding with a background is part of its box. */
function spaceBeside(element: Element, side: "Left" | "Right"): number {
  const style = getComputedStyle(element);
  const padding = hasVisibleBox(style) ? 0 : Number.parseFloat(style[`padding${side}`]);
  return Number.parseFloat(style[`margin${side}`]) + padding;
}

/**
 * Whether an element contains only inline elements that have space around their text, such as the links of a menu, or
 * a single one with a box, such as a button. The text runs of a paragraph have no margins, padding and borders, so each
 * becomes a layer of its own.
 */
export function holdsSpacedParts({ children, childNodes }: Element): boolean {
  const parts = [...children];
  return (
    parts.some(parts.length > 1 ? hasSpaceAround : (part) => hasVisibleBox(getComputedStyle(part))) &&
    ![...childNodes].some((node) => node instanceof Text && node.data.trim()) &&
    // A part on several lines begins beside the previous one, which a layer cannot do.
    parts.every((part) => part.getClientRects().length <= 1)
  );
}

function hasSpaceAround(element: Element): boolean {
  const { marginLeft, marginRight, paddingLeft, paddingRight } = getComputedStyle(element);
  const spaces = [marginLeft, marginRight, paddingLeft, paddingRight].map(Number.parseFloat);
  return spaces.some((space) => space >= MIN_SPACE_PX);
}

export function displayedText(element: Element): string {
  // biome-ignore lint/performance/useDomNodeTextContent: it has the line breaks and letter case that the page shows.
  return cleanText((element instanceof HTMLElement && element.innerText) || (element.textContent ?? ""));
}

/** Returns the properties that are set and differ from the paragraph's. */
function differingStyle(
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

/**
 * Combines the styles of an element and its ancestors: decorations, backgrounds and links also apply to descendants.
 */
function lookOf(element: Element, outer: Look, paragraph: CSSStyleDeclaration): Look {
  const computed = getComputedStyle(element);
  const style = differingStyle((property) => computed.getPropertyValue(property), paragraph);
  const lines = `${outer.style["text-decoration"] ?? ""} ${computed.textDecorationLine}`.split(" ");
  const decoration = [...new Set(lines)].filter((line) => line && line !== "none").join(" ");
  if (decoration) style["text-decoration"] = decoration;
  const background = isTransparent(computed.backgroundColor)
    ? outer.style["background-color"]
    : computed.backgroundColor;
  if (background) style["background-color"] = background;
  const [, firstColor] = /gradient\(.*?(\w+\([^()]*\))/.exec(computed.backgroundImage) ?? [];
  const hasGradient = firstColor !== undefined && computed.backgroundClip === "text";
  const fill = hasGradient ? firstColor : outer.fill;
  if (fill && (hasGradient || isTransparent(computed.color))) style.color = fill;
  const href = (element instanceof HTMLAnchorElement && element.href) || outer.href;
  if (!href) return { style, fill };
  return { style: { color: computed.color, ...style, "text-decoration": decoration || "none" }, href, fill };
}

/** Collapses white space across text runs as browsers do. */
function collapseWhitespace(runs: readonly Run[], isPreformatted: boolean): Run[] {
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

/** Removes white space and letter case, which the page may have changed by CSS, to compare texts. */
function normalizeForComparison(text: string): string {
  return text.replace(/\s+/g, "").toLowerCase();
}
