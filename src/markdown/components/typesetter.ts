import katex from "katex";
import "katex/dist/katex.min.css";
// Makes copying a selected formula yield its TeX source instead of the rendered glyphs.
import "katex/contrib/copy-tex";
// Adds `\ce` for chemical formulas.
import "katex/contrib/mhchem";

document.addEventListener("copy", copyWithSource);

/** Marks where a formula's glyphs begin and end in copied text. A private character, which no text contains. */
const GLYPHS_EDGE = "\uE000";

/** A longer formula could freeze the app. */
const MAX_LENGTH = 5000;
/**
 * Matches TeX that defines a command, because a short formula could expand its own commands to millions of symbols.
 * Setting the row height of arrays (`\arraystretch`) is allowed.
 */
const DEFINITION = /\\(?:[gex]?def|(?:new|renew|provide)command)(?![a-z]|\\arraystretch\{\d(?:\.\d\d?)?\})/i;

/** Renders TeX into an element. TeX that is invalid, very long or defines commands is shown as source. */
export function typeset(tex: string, element: HTMLElement, isDisplay: boolean): void {
  element.textContent = tex;
  if (tex.length > MAX_LENGTH || DEFINITION.test(tex)) return;
  try {
    katex.render(tex, element, {
      displayMode: isDisplay,
      throwOnError: false,
      strict: "ignore",
      errorColor: "inherit",
      // In ems. It stops a formula from covering the app.
      maxSize: 40,
    });
  } catch (error) {
    // A deeply nested formula overflows the stack in KaTeX.
    console.warn("[markdown] a formula failed to render:", error);
    element.textContent = tex;
  }
}

/**
 * Handles copying a selection that contains formulas. Replaces the text from KaTeX's copy-tex extension, which puts all
 * paragraphs and list items on one line, by the text of the browser's selection, which keeps them apart.
 */
function copyWithSource({ clipboardData }: ClipboardEvent): void {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed) return;
  const formulas = [...document.querySelectorAll<HTMLElement>(".katex")];
  const selected = formulas.filter((formula) => selection.containsNode(formula, true));
  if (selected.length === 0) return;
  const added = selected.flatMap((formula) => {
    const source = invisibleText(sourceOf(formula) + GLYPHS_EDGE);
    const end = invisibleText(GLYPHS_EDGE);
    formula.style.userSelect = "none";
    formula.prepend(source);
    formula.append(end);
    return [source, end];
  });
  // The glyphs are not selectable, but still add white space.
  const text = selection.toString().replace(new RegExp(`${GLYPHS_EDGE}\\s*${GLYPHS_EDGE}`, "g"), "");
  clipboardData?.setData("text/plain", text);
  for (const element of added) element.remove();
  for (const formula of selected) formula.style.userSelect = "";
  const html = withOuterTags(
    clipboardData?.getData("text/html") ?? "",
    selection.getRangeAt(0).commonAncestorContainer,
  );
  clipboardData?.setData("text/html", richTextWithSource(html));
}

/** Adds the table or list around copied rows or items. Without it, other programs join the texts of all cells. */
function withOuterTags(html: string, container: Node): string {
  if (!(container instanceof Element) || !container.matches("table, thead, tbody, tr, ol, ul")) return html;
  const { localName, parentElement } = container;
  const whole = `<${localName}>${html}</${localName}>`;
  return parentElement ? withOuterTags(whole, parentElement) : whole;
}

/**
 * Replaces the formulas in copied HTML by their TeX source and removes the buttons. Other programs ignore KaTeX's
 * styles: they would show each formula several times, and the fraction 1/3 as "31".
 */
function richTextWithSource(html: string): string {
  const template = document.createElement("template");
  template.innerHTML = html;
  for (const control of template.content.querySelectorAll(
    "button, .underline[role=button], figure:has(pre) > figcaption",
  )) {
    // A link to a file or thread is a button too, but its text belongs to the sentence.
    control.replaceWith(control.matches(".underline") ? (control.textContent ?? "") : "");
  }
  // Headings are paragraphs that the app's style sheet makes bold, so other programs would show them as normal text.
  for (const heading of template.content.querySelectorAll<HTMLElement>("p:is(.font-semibold, .font-medium)")) {
    heading.style.fontWeight = "bold";
  }
  for (const formula of template.content.querySelectorAll(".katex")) formula.replaceWith(sourceOf(formula));
  return template.innerHTML;
}

function sourceOf(formula: Element): string {
  const mark = formula.closest(".katex-display") ? "$$" : "$";
  return mark + (formula.querySelector("annotation")?.textContent ?? "") + mark;
}

/** Selectable text without a size, so that it does not move the page. */
function invisibleText(text: string): HTMLElement {
  const element = document.createElement("span");
  element.textContent = text;
  Object.assign(element.style, { fontSize: "0", userSelect: "text" });
  return element;
}
