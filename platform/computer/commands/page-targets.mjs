// These functions are serialised and run in the page, so each must be self-contained.

/** Lists the visible links, buttons and fields. Marks each with a reference that stays the same in later calls. */
export function listTargets() {
  const selector = "a[href], button, input:not([type=hidden]), textarea, select, summary, [role=button], [role=link]";
  const visible = [...document.querySelectorAll(selector)].filter((element) => element.checkVisibility());
  const root = document.documentElement;
  return visible.map((element) => {
    if (!element.hasAttribute("data-agent-ref")) {
      root.dataset.agentRefs = String(Number(root.dataset.agentRefs ?? 0) + 1);
      element.setAttribute("data-agent-ref", `e${root.dataset.agentRefs}`);
    }
    return { ref: element.getAttribute("data-agent-ref"), kind: kindOf(element), label: labelOf(element) };
  });

  function kindOf(/** @type {Element} */ element) {
    if (element.matches("a, [role=link]")) return "link";
    if (element.matches("select")) return "combobox";
    if (element.matches("[type=checkbox], [type=radio]")) return element.getAttribute("type");
    return element.matches("textarea, input:not([type=submit], [type=button], [type=reset])") ? "textbox" : "button";
  }

  function labelOf(/** @type {Element} */ element) {
    const isField = element.matches("input, textarea, select");
    const label = isField ? /** @type {HTMLInputElement} */ (element).labels?.[0] : element;
    const attributes = ["placeholder", "title", "value", "name"].map((name) => element.getAttribute(name));
    const texts = [element.getAttribute("aria-label"), label?.textContent, ...attributes];
    return texts.map((text) => text?.replace(/\s+/g, " ").trim()).find(Boolean) ?? "";
  }
}

/** Scrolls the first visible match into view and returns its centre, or null. Can also select a field's text. */
export function revealTarget(/** @type {string} */ selector, /** @type {boolean} */ selectsText) {
  let element;
  try {
    element = [...document.querySelectorAll(selector)].find((match) => match.checkVisibility());
  } catch {
    // An invalid selector matches nothing.
  }
  if (!(element instanceof HTMLElement || element instanceof SVGElement)) return null;
  element.scrollIntoView({ block: "nearest", inline: "nearest", behavior: "instant" });
  if (selectsText) {
    element.focus();
    if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) element.select();
    else getSelection()?.selectAllChildren(element);
  }
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2, isEditable: element.matches(":read-write") };
}
