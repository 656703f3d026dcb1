import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { loadLaterMessages, translate } from "@/lib/language/translate";
import { type NoticeContent, reportOutcome } from "@/lib/notices/notices";

document.addEventListener("copy", copyRichText);
document.addEventListener("keydown", selectThread);

/** Marks the start and end of a formula's glyphs in copied text. Texts do not contain this private-use character. */
const GLYPHS_EDGE = "\uE000";

/** Marks the start of a list item in copied text. The number of marks is the number of line feeds before the item. */
const ITEM_START = "\uE001";

/** In pixels. Encoding a photo in its full size would block the page for seconds. */
const MAX_PICTURE_WIDTH = 1600;

/** The hidden end of a collapsed message, which is copied too. */
const HIDDEN_END = "span[hidden]";
const MESSAGE_TEXT = ".chat-md, .bubble-user";
const CONTROLS = "button, iframe, .underline[role=button], figure:has(pre) > figcaption, .invisible, .select-none";

/**
 * In a thread, Ctrl+A selects only its messages. The sidebar beside it shows other threads and the account's balance.
 */
function selectThread(event: KeyboardEvent): void {
  const { target, ctrlKey, metaKey, shiftKey, altKey } = event;
  if (!(ctrlKey || metaKey) || shiftKey || altKey || event.defaultPrevented || shortcutLetter(event) !== "a") return;
  if (!(target instanceof Element) || target.matches("input, textarea")) return;
  const thread = target.closest("[data-reading-column]");
  if (!thread) return;
  event.preventDefault();
  document.getSelection()?.selectAllChildren(thread);
}

/**
 * Handles copying text of messages, except for words within one line. The browser's own HTML contains the app's styles
 * and picture addresses that only this page can read. Other programs would paste it with boxes around paragraphs, with
 * code on a single line, and with pictures missing or over the text.
 */
function copyRichText(event: ClipboardEvent): void {
  const selection = document.getSelection();
  if (event.defaultPrevented || !selection || selection.isCollapsed) return;
  const range = selection.getRangeAt(0);
  const startFormula = closest(range.startContainer, ".katex");
  if (startFormula) range.setStartBefore(startFormula);
  const endFormula = closest(range.endContainer, ".katex");
  if (endFormula) range.setEndAfter(endFormula);
  includeFirstCheckbox(range);
  const { content } = document.createElement("template");
  content.append(range.cloneContents());
  const container = range.commonAncestorContainer;
  const isWithinText = closest(container, `${MESSAGE_TEXT}, .room-md, pre`);
  if (!isWithinText && !content.querySelector(`${MESSAGE_TEXT}, .katex`)) return;
  removeControls(content);
  removeEmptyEnd(content);
  const lines = closest(container, "pre, .whitespace-pre-wrap")?.cloneNode();
  if (lines && content.textContent?.includes("\n")) {
    lines.appendChild(content.cloneNode(true));
    content.replaceChildren(lines);
  } else if (
    !content.querySelector(`${HIDDEN_END}, p, li, img, .katex, .whitespace-pre-wrap, :is(td, th) ~ *, tr ~ *`)
  ) {
    return;
  }
  event.clipboardData?.setData("text/plain", textWithSource(selection));
  event.clipboardData?.setData("text/html", withOuterTags(richText(content), container));
  event.preventDefault();
  const firstMessage = document.querySelector("[data-partial] [data-mid]");
  if (event.isTrusted && firstMessage && range.comparePoint(firstMessage, 0) === 0) reportOutcome(partialCopyNotice());
}

async function partialCopyNotice(): Promise<NoticeContent> {
  await loadLaterMessages();
  return { text: translate("chat.share.copiedPart", { export: translate("chat.share.export") }) };
}

function closest(node: Node, selector: string): Element | null {
  return (node instanceof Element ? node : node.parentElement)?.closest(selector) ?? null;
}

/**
 * Returns the selected text as the browser would copy it, with the TeX source of formulas instead of their glyphs, and
 * with characters for the checkboxes of tasks.
 */
function textWithSource(selection: Selection): string {
  const formulas = [...document.querySelectorAll<HTMLElement>(".katex")];
  const selected = formulas.filter((formula) => selection.containsNode(formula, true));
  const added = selected.flatMap((formula) => {
    const source = invisibleText(sourceOf(formula) + GLYPHS_EDGE);
    const end = invisibleText(GLYPHS_EDGE);
    formula.style.userSelect = "none";
    formula.prepend(source);
    formula.append(end);
    return [source, end];
  });
  for (const { box, mark, text } of tasksIn(document)) {
    if (!selection.containsNode(box)) continue;
    const shownMark = invisibleText(mark);
    text.prepend(shownMark);
    added.push(shownMark);
  }
  // The margins of items and checkboxes would become empty lines.
  for (const item of document.querySelectorAll(".chat-md li")) {
    const text = selection.containsNode(item, true) && item.querySelector("p");
    if (!text) continue;
    const start = invisibleText(ITEM_START.repeat(item.matches("li li, li + li") ? 1 : 2));
    text.prepend(start);
    added.push(start);
  }
  const ends = [...document.querySelectorAll<HTMLElement>(HIDDEN_END)].filter((end) => selection.containsNode(end));
  for (const end of ends) end.hidden = false;
  // The glyphs are not selectable, but still add white space.
  const text = selection
    .toString()
    .replace(new RegExp(`${GLYPHS_EDGE}\\s*${GLYPHS_EDGE}`, "g"), "")
    .replace(new RegExp(`\\n*(${ITEM_START}+)`, "g"), (_, marks: string) => "\n".repeat(marks.length));
  for (const end of ends) end.hidden = true;
  for (const element of added) element.remove();
  for (const formula of selected) formula.style.userSelect = "";
  // A checkbox at the beginning adds an empty line.
  return text.replaceAll("\u00A0", " ").replace(/^\n+/, "");
}

/** Returns the tasks of checklists, each with a character in place of its checkbox, which other programs ignore. */
function tasksIn(root: ParentNode) {
  return [...root.querySelectorAll<HTMLInputElement>("li input[type=checkbox]")].flatMap((box) => {
    const text = box.closest("li")?.querySelector("p");
    return text ? { box, mark: box.checked ? "☑ " : "☐ ", text } : [];
  });
}

/**
 * Extends a selection of several tasks to the checkbox of the first one. The selection begins in that task's text, so
 * only the other tasks would be copied with a checkbox.
 */
function includeFirstCheckbox(range: Range): void {
  const task = closest(range.startContainer, "li:has(input)");
  if (!task || !tasksIn(document).some(({ box }) => range.intersectsNode(box))) return;
  const before = document.createRange();
  before.setStart(task, 0);
  before.setEnd(range.startContainer, range.startOffset);
  if (before.toString() === "") range.setStart(task, 0);
}

/** Removes buttons, previewed pages, and text that is hidden or not selectable, such as an unrevealed spoiler. */
function removeControls(content: DocumentFragment): void {
  for (const control of content.querySelectorAll(CONTROLS)) {
    // A link to a file or thread is a button too, but its text belongs to the sentence. So does a picture.
    control.replaceWith(...(control.matches("[role]") ? [control.textContent ?? ""] : control.querySelectorAll("img")));
  }
}

/** A triple click selects up to the start of the next paragraph, which would be pasted as an empty one. */
function removeEmptyEnd(content: ParentNode): void {
  const last = content.lastElementChild;
  if (!last || last.nextSibling?.textContent) return;
  const isEmpty = !last.textContent && !last.matches("img, hr, br") && !last.querySelector("img, hr");
  if (isEmpty) last.remove();
  removeEmptyEnd(isEmpty ? content : last);
}

/** Adds the table or list around copied rows or items. Without it, other programs join the texts of all cells. */
function withOuterTags(html: string, container: Node): string {
  if (!(container instanceof Element) || !container.matches("table, thead, tbody, tr, ol, ul")) return html;
  const { localName, parentElement } = container;
  const whole = `<${localName}>${html}</${localName}>`;
  return parentElement ? withOuterTags(whole, parentElement) : whole;
}

/**
 * Returns HTML that needs neither the app's styles nor its addresses. Formulas become TeX source: without KaTeX's
 * styles, other programs would show each formula several times, and the fraction 1/3 as "31".
 */
function richText(content: DocumentFragment): string {
  // Headings are paragraphs that the app's style sheet makes bold, so other programs would show them as normal text.
  for (const heading of content.querySelectorAll<HTMLElement>("p:is(.font-semibold, .font-medium)")) {
    heading.style.fontWeight = "bold";
  }
  for (const { box, mark, text } of tasksIn(content)) {
    text.prepend(mark);
    box.parentElement?.remove();
  }
  for (const formula of content.querySelectorAll(".katex")) formula.replaceWith(sourceOf(formula));
  for (const picture of content.querySelectorAll("img")) embedPicture(picture);
  for (const text of content.querySelectorAll(".whitespace-pre-wrap:not(pre)")) keepLineBreaks(text);
  for (const end of content.querySelectorAll(HIDDEN_END)) end.removeAttribute("hidden");
  const whole = document.createElement("div");
  whole.append(content);
  return whole.innerHTML;
}

function sourceOf(formula: Element): string {
  const mark = formula.closest(".katex-display") ? "$$" : "$";
  return mark + (formula.querySelector("annotation")?.textContent ?? "") + mark;
}

/** Replaces the address of a picture by its data, as far as the page may read it. */
function embedPicture(copy: HTMLImageElement): void {
  const shown = [...document.images].find((image) => image.getAttribute("src") === copy.getAttribute("src"));
  if (!shown?.naturalWidth) return;
  const canvas = document.createElement("canvas");
  canvas.width = Math.min(shown.naturalWidth, MAX_PICTURE_WIDTH);
  canvas.height = Math.round((canvas.width * shown.naturalHeight) / shown.naturalWidth);
  canvas.getContext("2d")?.drawImage(shown, 0, 0, canvas.width, canvas.height);
  try {
    copy.src = canvas.toDataURL();
    copy.width = shown.width;
  } catch {
    // Only the website of an external picture may read it. Its address works in other programs, too.
  }
}

/** Other programs don't know the app's style that shows line feeds as line breaks. */
function keepLineBreaks(element: Element): void {
  for (const node of [...element.childNodes]) {
    if (node instanceof Element) keepLineBreaks(node);
    else
      node.replaceWith(
        ...(node.textContent ?? "")
          .split("\n")
          .flatMap((line, index) => (index ? [document.createElement("br"), line] : [line])),
      );
  }
}

/** Selectable text without a size, so that it does not move the page. */
function invisibleText(text: string): HTMLElement {
  const element = document.createElement("span");
  element.textContent = text;
  Object.assign(element.style, { fontSize: "0", userSelect: "text" });
  return element;
}
