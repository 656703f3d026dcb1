// biome-ignore-all lint/performance/useDomNodeTextContent: the rendered text is wanted, without hidden parts

/** The properties of a control, read from its element. */
export interface PageControl {
  readonly role: string;
  readonly label: string;
  /** The content of a field; always empty for password fields. */
  readonly value: string;
  readonly notes: readonly string[];
  /** The element's `id` attribute. It identifies the control after the page has replaced the element. */
  readonly domId: string;
  readonly isInView: boolean;
  readonly isPassword: boolean;
  readonly isRequired: boolean;
  /** The label of the submit button of the control's form, or "". */
  readonly submits: string;
}

export interface CollectedControls {
  readonly elements: readonly Element[];
  readonly controls: readonly PageControl[];
  /**
   * Whether a control still has the same label and belongs to the same list entry. Pages often reuse the elements of a
   * list, so that a "Delete" button then deletes another entry.
   */
  readonly isUnchanged: (index: number) => boolean;
}

/** The list entry around a control, such as the row of a "Delete" button, with the content that identifies it. */
interface ListEntry {
  readonly item: HTMLElement;
  readonly text: string;
  /** The values of the entry's fields, which `text` does not include. Empty if there are no fields. */
  readonly values: string;
}

/**
 * Lists the visible controls of a document, open shadow roots included, in document order. Runs in the page, so it is
 * self-contained.
 */
export function collectControls(): CollectedControls {
  const CONTROLS = [
    "a[href], button, input:not([type=hidden]), textarea, select, summary, [onclick]",
    "[contenteditable=''], [contenteditable=true], [contenteditable=plaintext-only]",
    ...["button", "link", "checkbox", "radio", "switch", "tab", "menuitem", "menuitemcheckbox", "menuitemradio"],
    ...["option", "combobox", "textbox", "searchbox", "slider", "spinbutton", "treeitem"],
  ]
    .map((name) => (/^[a-z]+$/.test(name) ? `[role=${name}]` : name))
    .join(", ");
  /**
   * The maximum number of elements to search for clickable elements without a role, because reading their styles is
   * slow.
   */
  const MAX_STYLED = 8000;
  /**
   * The maximum length of a field's value. Most emails must fit, because only this value has their exact line breaks.
   */
  const MAX_VALUE = 4000;
  /** The only formats that these fields accept. Others empty them. */
  const FORMATS: Readonly<Record<string, string>> = {
    ...{ date: "YYYY-MM-DD", time: "HH:MM", "datetime-local": "YYYY-MM-DDTHH:MM", month: "YYYY-MM" },
    week: "YYYY-Www",
  };
  const found: { element: HTMLElement; isPlain: boolean }[] = [];
  let hasComponents = false;
  let seen = 0;

  const visit = (root: Document | ShadowRoot | Element, isInControl: boolean) => {
    // Do not use `children`: in a form with a field of that name, as on hotel searches, it is that field.
    for (let element = root.firstElementChild; element; element = element.nextElementSibling) {
      seen++;
      let isControl = false;
      if (element instanceof HTMLElement && !element.matches("script, style, template, head")) {
        isControl = element.matches(CONTROLS) && !(isInControl && element.matches("[onclick]:not(button, a, input)"));
        const looksClickable = !isControl && !isInControl && seen < MAX_STYLED && hasPointerCursor(element);
        if ((isControl || looksClickable) && isShown(element)) found.push({ element, isPlain: looksClickable });
        isControl ||= looksClickable;
        if (element.shadowRoot) {
          hasComponents = true;
          visit(element.shadowRoot, isInControl || isControl);
        }
      }
      visit(element, isInControl || isControl);
    }
  };
  visit(document, false);

  const named = found.map(({ element, isPlain }) => ({
    element,
    role: roleOf(element),
    label: labelOf(element),
    isPlain,
  }));
  // Omit clickable elements without text, such as overlays, because their function is unknown.
  const kept = named.filter(({ isPlain, label }) => !isPlain || label);
  /** For each role and label, the number of such controls in each element that contains any. */
  const similarControls = new Map<string, Map<Element, number>>();
  /** The role and label of each control, except those in another one of the same kind. */
  const kinds = new Map<Element, string>();
  const entries = new Map<HTMLElement, ListEntry>();
  for (const { element, role, label } of kept) countControl(element, `${role} ${label}`);
  return {
    elements: kept.map(({ element }) => element),
    controls: kept.map(({ element, role, label }) => describe(element, role, label)),
    isUnchanged(index) {
      const { element, role = "", label = "" } = kept[index] ?? {};
      if (!element) return true;
      const entry = entries.get(element);
      if (entry && hasMoved(entry, label)) return false;
      // The labels of fields often contain an error message, which changes while the user types.
      if (/^(?:textbox|searchbox|combobox|listbox|spinbutton|slider)$/.test(role)) return true;
      const labels = kept.map((control) => control.label);
      return isSameText(label, labelOf(element), labels);
    },
  };

  /**
   * Whether a label is the same as before. Changed numbers are ignored, because counters and times change often, unless
   * another label in `all` differs only in its numbers, as with invoices.
   */
  function isSameText(before: string, now: string, all: readonly string[]): boolean {
    const isNumbered = all.some((other) => other !== before && wordsOf(other) === wordsOf(before));
    return now === before || (!isNumbered && wordsOf(now) === wordsOf(before));
  }

  /**
   * Whether a control now belongs to another entry of its list. Other changes of the entry's text are ignored, because
   * forms show hints while the user types.
   */
  function hasMoved({ item, text, values }: ListEntry, label: string): boolean {
    const now = entryText(item, label);
    const valuesNow = fieldValues(item);
    if (now === text && valuesNow === values) return false;
    // Ignore changed numbers in the text of an entry with fields, because they are often totals that follow the fields.
    const isNewText = values ? wordsOf(now) !== wordsOf(text) : now !== text;
    return [...entries.values()].some((other) => {
      if (other.item === item) return false;
      const hasSameWords = wordsOf(other.text) === wordsOf(now);
      if (isNewText) return other.text !== text && (hasSameWords || entryText(other.item, label) === text);
      return hasSameWords && other.values === valuesNow && (valuesNow !== values || other.text === now);
    });
  }

  function wordsOf(text: string): string {
    return text.replace(/[^\p{L}]+/gu, "");
  }

  function describe(element: HTMLElement, role: string, label: string): PageControl {
    const isPassword = element.matches("input[type=password]");
    const isRequired = element.matches(":required, [aria-required=true]");
    const box = element.getBoundingClientRect();
    const form = element.closest("form");
    const submitter = form?.querySelector<HTMLElement>("button:not([type]), [type=submit], [type=image]");
    const isSubmitter = element.matches("button:not([type]), [type=submit], [type=image]");
    return {
      role,
      label,
      value: isPassword ? "" : cutText(contentOf(element).trim(), MAX_VALUE),
      notes: describeState(element, role, label, isPassword, isRequired),
      domId: element.id && document.querySelectorAll(`#${CSS.escape(element.id)}`).length === 1 ? element.id : "",
      isInView: box.bottom > 0 && box.top < innerHeight && box.right > 0 && box.left < innerWidth,
      isPassword,
      isRequired,
      submits: submitter && (isSubmitter || element.matches("input, textarea")) ? labelOf(submitter) : "",
    };
  }

  function describeState(element: HTMLElement, role: string, label: string, isPassword: boolean, isRequired: boolean) {
    const notes: string[] = [];
    const hasAriaState = (name: string) => element.getAttribute(`aria-${name}`) === "true";
    if (element instanceof HTMLInputElement && ["checkbox", "radio"].includes(element.type)) {
      notes.push(element.checked ? "checked" : "not checked");
    } else if (element.hasAttribute("aria-checked")) notes.push(hasAriaState("checked") ? "checked" : "not checked");
    if (hasAriaState("selected") || hasAriaState("pressed")) notes.push("selected");
    if (element.hasAttribute("aria-expanded")) notes.push(hasAriaState("expanded") ? "expanded" : "collapsed");
    if (element.matches(":disabled") || hasAriaState("disabled")) notes.push("disabled");
    if (isPassword) notes.push((element as HTMLInputElement).value ? "password, filled" : "password, empty");
    if (isRequired) notes.push("required");
    if (element.matches("input[type=file]")) notes.push("takes a file");
    const format = element instanceof HTMLInputElement && FORMATS[element.type];
    if (format) notes.push(format);
    const placeholder = shortenText(element.getAttribute("placeholder") ?? "", 100);
    if (placeholder && placeholder !== label && element.matches(":placeholder-shown"))
      notes.push(`placeholder ${JSON.stringify(placeholder)}`);
    const problem = validationProblem(element as HTMLInputElement);
    if (problem) notes.push(`invalid: ${problem}`);
    // An agent that rewrites a field must know all of its text, or it would delete the rest.
    if (contentOf(element).trim().length > MAX_VALUE) notes.push("cut: browser_extract reads all of it");
    if (element instanceof HTMLSelectElement) {
      const options = [...element.options]
        .filter(({ label }) => label.trim())
        .map((option) => `${shortenText(option.label, 40)}${option.matches(":disabled") ? " (disabled)" : ""}`);
      notes.push(`options: ${options.slice(0, 30).join(" | ")}${options.length > 30 ? " | …" : ""}`);
    }
    const item = findListItem(element, `${role} ${label}`);
    if (item) {
      const text = entryText(item, label);
      entries.set(element, { item, text, values: fieldValues(item) });
      if (text) notes.push(`at ${JSON.stringify(text)}`);
    }
    return notes.map((note) => note.replaceAll("; ", ", "));
  }

  /** Returns the message that the browser itself shows beside a field when it refuses to submit the form. */
  function validationProblem(field: HTMLInputElement): string {
    if (!field.matches(":user-invalid") || field.form?.noValidate) return "";
    const { validationMessage, validity, title } = field;
    return shortenText(validity.patternMismatch ? `${validationMessage} ${title}` : validationMessage, 200);
  }

  function entryText(item: HTMLElement, label: string): string {
    const MAX_LENGTH = 80;
    const text = textOf(item);
    const shortened = shortenText(text.replace(label, " "), MAX_LENGTH);
    // Reading all components of a long page is slow.
    if (!hasComponents || shortened.length === MAX_LENGTH) return shortened;
    return shortenText(`${text} ${componentText(item)}`.replace(label, " "), MAX_LENGTH);
  }

  /** Returns the text that the web components in an element render themselves, which `innerText` omits. */
  function componentText(part: Element): string {
    const parts = [part, ...part.querySelectorAll("*")].flatMap(({ shadowRoot }) => [...(shadowRoot?.children ?? [])]);
    const textOfPart = (inner: Element) =>
      inner instanceof HTMLElement && inner.checkVisibility() ? inner.innerText : "";
    return parts.map((inner) => `${textOfPart(inner)} ${componentText(inner)}`).join(" ");
  }

  function fieldValues(item: HTMLElement): string {
    const others = "[type=hidden], [type=checkbox], [type=radio], [type=submit], [type=button]";
    const fields = item.querySelectorAll<HTMLInputElement>(`input:not(${others}), textarea, select`);
    return Array.from(fields, ({ value }) => `${value}\n`).join("");
  }

  function countControl(element: HTMLElement, kind: string): void {
    const counts = similarControls.get(kind) ?? new Map<Element, number>();
    similarControls.set(kind, counts);
    // A clickable part and the button in it are the same control twice. The part comes first.
    for (let part = parentOf(element); part; part = parentOf(part)) if (kinds.get(part) === kind) return;
    kinds.set(element, kind);
    for (let part: Element | null = element; part; part = parentOf(part)) counts.set(part, (counts.get(part) ?? 0) + 1);
  }

  /**
   * Returns the largest ancestor that contains no other control of the same kind, such as the entry of one product in a
   * list. Returns undefined if there is no other one.
   */
  function findListItem(element: HTMLElement, kind: string): HTMLElement | undefined {
    const counts = similarControls.get(kind);
    let item = element;
    for (let parent = parentOf(item); parent; parent = parentOf(item)) {
      if ((counts?.get(parent) ?? 0) > 1) return item;
      item = parent;
    }
    return undefined;
  }

  /** Returns the parent of an element. That of a web component's outermost elements is the component. */
  function parentOf(element: Element): HTMLElement | null {
    if (element.parentElement) return element.parentElement;
    const root = element.getRootNode();
    return root instanceof ShadowRoot ? (root.host as HTMLElement) : null;
  }

  function isShown(element: HTMLElement): boolean {
    // Many pages hide their file fields behind a button without a label. Files can be uploaded there anyway.
    if (element.matches("[type=file]")) return true;
    // Styled check boxes are often invisible, so check the visibility of their label.
    const isReplaced = element.matches("[type=checkbox], [type=radio]");
    const label = isReplaced ? (element as HTMLInputElement).labels?.[0] : undefined;
    // Pages often make a field transparent and show something else in its place.
    if (!element.matches("input, textarea, select") && isInClosedPopup(element)) return false;
    return [element, label].some((shown) => {
      const box = shown?.getBoundingClientRect();
      return box && box.width > 0 && box.height > 0 && shown?.checkVisibility({ visibilityProperty: true });
    });
  }

  /**
   * Whether an element is in a closed dialog or menu that is only transparent. Transparency alone does not prove that:
   * pages also use it for controls that appear on hover or once they are scrolled into view.
   */
  function isInClosedPopup(element: HTMLElement): boolean {
    if (element.checkVisibility({ opacityProperty: true })) return false;
    if (getComputedStyle(element).pointerEvents !== "none") return false;
    let part: HTMLElement | null = element;
    for (; part && !part.checkVisibility({ opacityProperty: true }); part = parentOf(part)) {
      const isPopup = part.matches("dialog, [role=dialog], [role=alertdialog], [aria-modal=true], [role=menu]");
      if (isPopup || getComputedStyle(part).position === "fixed") return true;
    }
    return false;
  }

  function hasPointerCursor(element: HTMLElement): boolean {
    const parent = element.parentElement;
    if (getComputedStyle(element).cursor !== "pointer" || element.matches("label, html, body")) return false;
    return !parent || getComputedStyle(parent).cursor !== "pointer";
  }

  function roleOf(element: HTMLElement): string {
    const given = element.getAttribute("role")?.trim().split(/\s+/)[0];
    if (given && /^[a-z-]+$/.test(given)) return given;
    if (element.matches("a")) return "link";
    if (element.matches("select")) return element.matches("[multiple]") ? "listbox" : "combobox";
    if (element.matches("textarea") || element.isContentEditable) return "textbox";
    if (!(element instanceof HTMLInputElement)) return "button";
    if (["submit", "button", "reset", "image", "file", "color"].includes(element.type)) return "button";
    if (element.type === "number") return "spinbutton";
    if (element.type === "range") return "slider";
    if (element.type === "search") return "searchbox";
    if (["checkbox", "radio"].includes(element.type)) return element.type;
    return element.hasAttribute("list") ? "combobox" : "textbox";
  }

  function labelOf(element: HTMLElement): string {
    const isField = element.matches("input, textarea, select") || element.isContentEditable;
    const root = element.getRootNode() as Document | ShadowRoot;
    const ids = element.getAttribute("aria-labelledby")?.split(/\s+/) ?? [];
    const labels = "labels" in element ? [...((element as HTMLInputElement).labels ?? [])] : [];
    const isButton = element.matches("[type=submit], [type=button], [type=reset]");
    const candidates = [
      () => ids.map((id) => textOf(root.getElementById(id))).join(" "),
      () => element.getAttribute("aria-label"),
      () => labels.map((label) => textOf(label, element)).join(" "),
      () => (isButton ? (element as HTMLInputElement).value : ""),
      () => (isField ? "" : textOf(element)),
      () =>
        [...element.querySelectorAll("img[alt], svg title, [aria-label]")]
          .map((part) => part.getAttribute("alt") ?? part.getAttribute("aria-label") ?? part.textContent)
          .join(" "),
      ...["placeholder", "alt", "title", "name"].map((name) => () => element.getAttribute(name)),
      () => (element.matches("[type=submit]") ? "Submit" : ""),
    ];
    for (const read of candidates) {
      const text = shortenText(read() ?? "", 100);
      if (text) return text;
    }
    return "";
  }

  function contentOf(element: HTMLElement): string {
    if (element instanceof HTMLSelectElement) return [...element.selectedOptions].map(({ label }) => label).join(", ");
    if (element instanceof HTMLTextAreaElement) return element.value;
    if (element instanceof HTMLInputElement) {
      if (element.type === "file") return [...(element.files ?? [])].map(({ name }) => name).join(", ");
      return ["checkbox", "radio", "submit", "button", "reset", "image"].includes(element.type) ? "" : element.value;
    }
    return element.isContentEditable ? readEditor(element) : (element.getAttribute("aria-valuetext") ?? "");
  }

  /**
   * Returns a formatted text as the user would type it. `innerText` has extra line breaks, so an agent that changes a
   * word would add empty lines.
   */
  function readEditor(editor: HTMLElement): string {
    const lines: string[] = [];
    let line: string | undefined;
    /** Whether the line ends before the next text. Without one, a line break only gives an empty line its height. */
    let hasBreak = false;
    let length = 0;
    readLines(editor);
    endLine();
    return lines.join("\n");

    function readLines(parent: HTMLElement): void {
      for (const node of parent.childNodes) {
        if (length > MAX_VALUE) return;
        if (node instanceof Text) {
          const isFormatted = getComputedStyle(parent).whiteSpace.startsWith("pre");
          const text = isFormatted ? node.data : node.data.replace(/\s+/g, " ");
          // A non-breaking space often gives an empty line its height.
          if ((line === undefined || hasBreak) && !/[\S\u00a0]/.test(node.data)) continue;
          if (hasBreak) endLine();
          line = (line ?? "") + text;
          length += text.length;
        }
        if (!(node instanceof HTMLElement)) continue;
        const { display } = getComputedStyle(node);
        const isBlock = !/^(inline|contents|none)/.test(display);
        if (isBlock) endLine();
        if (node.matches("br")) {
          if (hasBreak) endLine();
          line ??= "";
          hasBreak = true;
        } else if (display !== "none") readLines(node);
        if (isBlock) endLine();
      }
    }

    function endLine(): void {
      if (line !== undefined) lines.push(line);
      line = undefined;
      hasBreak = false;
    }
  }

  /** Returns the rendered text of an element, without the text of the field `without` inside it. */
  function textOf(element: HTMLElement | null, without?: HTMLElement): string {
    // The text of a web component's button is often in a slot, which `innerText` omits.
    const slots = [...(element?.querySelectorAll("slot") ?? [])];
    const slotted = slots
      .flatMap((slot) => slot.assignedNodes({ flatten: true }))
      .filter((node) => !element?.contains(node)) // the default content of an empty slot
      .map((node) => node.textContent);
    const text = [element?.innerText, ...slotted].join(" ");
    return without instanceof HTMLSelectElement && element?.contains(without)
      ? text.replace(without.innerText, "")
      : text;
  }

  function shortenText(text: string, length: number): string {
    return cutText(text.replace(/\s+/g, " ").trim(), length);
  }

  function cutText(text: string, length: number): string {
    return text.length > length ? `${text.slice(0, length - 1)}…` : text;
  }
}

export interface PageText {
  readonly text: string;
  /**
   * Where text is left out because the page's text exceeds the limit. "above" only if the page is scrolled to its end:
   * otherwise scrolling may load more.
   */
  readonly moreText: "above" | "below" | undefined;
}

interface PageTextOptions {
  readonly limit: number;
  /** For an embedded page, the height of the part that is scrolled out of view together with the page around it. */
  readonly hiddenAbove?: number;
}

/**
 * Returns the page's rendered text. If it is longer than `limit`, returns the open dialogs and messages, followed by
 * the text from the top of the viewport on. Runs in the page.
 */
export function readPageText({ limit, hiddenAbove = 0 }: PageTextOptions): PageText {
  const OVERLAYS = "dialog[open], [role=dialog], [role=alertdialog], [role=alert], [role=status]";
  // Keep the tabs between table cells: without them, the cells after an empty one would be in the wrong column.
  const cleanText = (text: string) =>
    text
      .replace(/[^\S\n\t]+/g, " ")
      .split("\n")
      .map((line) => line.replace(/^ /, "").trimEnd())
      .filter(Boolean)
      .join("\n");
  const allOverlays = [...document.querySelectorAll<HTMLElement>(OVERLAYS)].filter(
    (element) => !element.parentElement?.closest(OVERLAYS),
  );
  const overlays = allOverlays.filter(isOpen);
  let all = cleanText(document.body?.innerText ?? "");
  if (all.length > limit) all = omitOptions(all);
  if (all.length <= limit) return { text: allOverlays.reduce(omitIfClosed, all), moreText: undefined };
  let isAtEnd = false;
  const overlayText = cleanText(overlays.map((element) => element.innerText).join("\n")).slice(0, limit / 2);
  const text = [overlayText, omitOptions(readVisiblePart()) || (hiddenAbove > 0 ? "" : all)]
    .filter(Boolean)
    .join("\n")
    .slice(0, limit);
  return { text, moreText: isAtEnd ? "above" : "below" };

  /** Replaces the options of long lists, such as all countries, by the selected one, because users see only that. */
  function omitOptions(text: string): string {
    const long = [...document.querySelectorAll("select")].filter(
      (list) => list.options.length > 10 && list.checkVisibility(),
    );
    return long.reduce((rest, list) => {
      const selected = Array.from(list.selectedOptions, ({ label }) => label).join(", ");
      return rest.replace(cleanText(list.innerText) || "\0", () => selected);
    }, text);
  }

  /** Omits the text of a closed dialog, which can still be rendered, unless the page has the same text elsewhere. */
  function omitIfClosed(all: string, dialog: HTMLElement): string {
    // Messages for screen readers are often outside of the viewport.
    const isMessage = dialog.matches("[role=alert], [role=status]");
    if (isMessage || isOpen(dialog) || !dialog.checkVisibility()) return all;
    const parts = all.split(cleanText(dialog.innerText) || "\0");
    return parts.length === 2 ? cleanText(parts.join("")) : all;
  }

  /** Whether a dialog is open. Closed dialogs are often transparent, or to the left or right of the viewport. */
  function isOpen(element: HTMLElement): boolean {
    const { left, right } = element.getBoundingClientRect();
    const isBeside = left >= document.documentElement.clientWidth || (left < 0 && right <= 0);
    return !isBeside && element.checkVisibility({ opacityProperty: true });
  }

  /** Returns the text from the top of the viewport on, or "" if nothing is scrolled. */
  function readVisiblePart(): string {
    let scrolled = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    // Skip scrolled text fields, because `innerText` does not contain what was typed there.
    while (scrolled && (isAtStart(scrolled) || scrolled.matches("textarea")))
      scrolled = scrolled.assignedSlot ?? scrolled.parentElement ?? hostOf(scrolled);
    const range = document.createRange();
    let text = "";
    if (!scrolled) {
      if (hiddenAbove === 0) return "";
      isAtEnd = true;
      readFrom(document.body.firstChild, hiddenAbove);
      return cleanText(text);
    }
    const { scrollTop, scrollHeight, clientHeight } = scrolled;
    const end = isReversed(scrolled) ? 0 : scrollHeight - clientHeight;
    isAtEnd = scrollTop > end - 2; // positions can be fractions
    const visibleTop = Math.max(hiddenAbove, scrolled.getBoundingClientRect().top);
    // A web component usually scrolls the children of its host element, which it shows in slots.
    scrolled = scrolled === document.documentElement ? document.body : (hostOf(scrolled) ?? scrolled);
    // Read the children from last to first, because "column-reverse" shows the first one at the bottom.
    if (getComputedStyle(scrolled).flexDirection === "column-reverse")
      readFrom(scrolled.lastChild, visibleTop, "previousSibling");
    else readFrom(scrolled.firstChild, visibleTop);
    for (let node: Node | null = scrolled; node; node = node.parentNode) readFrom(node.nextSibling);
    return cleanText(text);

    function hostOf(element: Element): Element | null {
      const root = element.getRootNode();
      return root instanceof ShadowRoot ? root.host : null;
    }

    /** Whether an element is scrolled to its start. In reversed lists, such as chats, `scrollTop` is 0 at the end. */
    function isAtStart(element: Element): boolean {
      return element.scrollTop === 0 && !(isReversed(element) && element.scrollHeight > element.clientHeight);
    }

    function isReversed(element: Element): boolean {
      const { flexDirection, overflowY } = getComputedStyle(element);
      return flexDirection === "column-reverse" && /auto|scroll/.test(overflowY);
    }

    /** Appends the text of a node and of the siblings after it to `text`, without the parts above `top`. */
    function readFrom(
      first: Node | null,
      top = Number.NEGATIVE_INFINITY,
      next: "nextSibling" | "previousSibling" = "nextSibling",
    ) {
      for (let node = first; node && text.length < 2 * limit; node = node[next]) {
        if (node instanceof Text && node.parentElement && getComputedStyle(node.parentElement).visibility === "visible")
          text += node.data.slice(findVisibleStart(node, top));
        if (!(node instanceof HTMLElement)) continue;
        const { display, position, overflowY } = getComputedStyle(node);
        // Do not start with a fixed or sticky header or sidebar, because it does not scroll with the page.
        if (display === "none" || (!text.trim() && /fixed|sticky/.test(position))) continue;
        const box = node.getBoundingClientRect();
        // With visible overflow, the content can be taller than the element's box.
        const height = overflowY === "visible" ? Math.max(box.height, node.scrollHeight) : box.height;
        const isBelow = box.top + height > top;
        if (height > 0 && (box.top >= top || (isBelow && height < Math.min(innerHeight, screen.height) / 2)))
          text += `\n${node.innerText}`;
        else if (height === 0 || isBelow) readFrom(node.firstChild, top);
      }
    }

    /** Returns the index of the first character below `top`. Uses binary search, because the text can be a long log. */
    function findVisibleStart(node: Text, top: number): number {
      let [start, end] = [0, node.length];
      while (start < end) {
        const middle = Math.floor((start + end) / 2);
        range.setStart(node, start);
        range.setEnd(node, middle + 1);
        if (range.getBoundingClientRect().bottom > top) end = middle;
        else start = middle + 1;
      }
      return start;
    }
  }
}

/** Returns the rendered text in open shadow roots, which `innerText` omits. Runs in the page. */
export function readShadowText(limit: number): string {
  const texts: string[] = [];
  const visit = (root: Document | ShadowRoot) => {
    for (const { shadowRoot } of root.querySelectorAll("*")) {
      if (!shadowRoot) continue;
      for (const child of shadowRoot.children)
        if (child instanceof HTMLElement && child.checkVisibility()) texts.push(child.innerText.trim());
      visit(shadowRoot);
    }
  };
  visit(document);
  return texts
    .filter(Boolean)
    .join("\n")
    .replace(/\s*\n[^\S\t]*/g, "\n")
    .slice(0, limit);
}

/**
 * Resolves once the document has not changed for `quietMs` and no transition is running, or after `maxMs`. Runs in the
 * page.
 */
export function waitForUnchangedPage([quietMs, maxMs]: readonly [number, number]): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      observer.disconnect();
      clearTimeout(quiet);
      clearTimeout(limit);
      resolve();
    };
    const finishIfStill = () => {
      if (document.getAnimations().some(isTransition)) quiet = setTimeout(finishIfStill, quietMs);
      else finish();
    };
    const observer = new MutationObserver(() => {
      clearTimeout(quiet);
      quiet = setTimeout(finishIfStill, quietMs);
    });
    let quiet = setTimeout(finishIfStill, quietMs);
    const limit = setTimeout(finish, maxMs);
    observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
  });

  /** Whether a short animation fades or moves an element, such as a dialog that is closing. */
  function isTransition({ playState, pending, effect }: Animation): boolean {
    // Do not wait for pending animations: in a background tab that is not rendered, they never start.
    if (playState !== "running" || pending || !(effect instanceof KeyframeEffect)) return false;
    const isShort = Number(effect.getComputedTiming().endTime) <= 500;
    return isShort && effect.getKeyframes().some((frame) => "opacity" in frame || "transform" in frame);
  }
}
