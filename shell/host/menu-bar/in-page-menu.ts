import type { Accelerator } from "../accelerator";
import type { isChordPressed } from "../chord";

/**
 * The functions in this module are serialised into the page, so they must not reference anything but their arguments.
 */

/** A menu item as sent to the page. A click sends its id to the shell, which runs the action. */
interface MenuItemData {
  readonly id: number;
  readonly label: string;
  readonly keys: string;
  readonly isEnabled: boolean;
  readonly isChosen: boolean | undefined;
}

/** A chord to handle even while the menu bar is hidden. */
interface MenuChord extends Accelerator {
  readonly id: number;
  readonly pageTakesKeysIn: string | undefined;
}

export interface MenuBarData {
  readonly menus: readonly { readonly label: string; readonly items: readonly (MenuItemData | "separator")[] }[];
  readonly chords: readonly MenuChord[];
  readonly binding: string;
  readonly channel: string;
  readonly style: string;
}

interface MenuWorld {
  orvaneMenus?: { readonly open: () => void; readonly remove: () => void };
  /**
   * The iframe of the embedded application. `document.activeElement` does not reveal it, because it is in a closed
   * shadow root.
   */
  readonly orvaneFrame?: HTMLIFrameElement;
}

/**
 * Puts a menu bar over the page's top edge. It is in a closed shadow root, out of reach of the page's styles and
 * scripts, and hidden until F10 or the Alt key alone is pressed.
 */
export function addMenuBar(
  { menus, chords, binding, channel, style }: MenuBarData,
  isPressed: typeof isChordPressed,
): void {
  const world = globalThis as unknown as MenuWorld & Record<string, (text: string) => void>;
  world.orvaneMenus?.remove();
  const stop = new AbortController();
  const { signal } = stop;
  const sendClick = (id: number) => world[binding]?.(JSON.stringify({ kind: "send", channel, parameters: [id] }));

  const holder = document.createElement("div");
  const root = holder.attachShadow({ mode: "closed", delegatesFocus: true });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(style);
  root.adoptedStyleSheets = [sheet];
  const bar = createElement("div", { role: "menubar", popover: "manual", ariaLabel: "Application menu" });
  const tops = menus.map(({ label, items }, index) => {
    const top = createElement("button", {
      role: "menuitem",
      ariaHasPopup: "menu",
      ariaExpanded: "false",
      textContent: label,
    });
    const list = createElement("div", { role: "menu", ariaLabel: label, hidden: true });
    list.append(...items.map(makeItem));
    const group = createElement("div", { className: "group" });
    group.append(top, list);
    top.addEventListener("click", () => (list.hidden ? openMenu(index) : closeMenus()));
    // While a menu is open, hovering over another one opens that instead.
    top.addEventListener("pointerenter", () => isMenuOpen() && openMenu(index));
    return { group, top, list };
  });
  bar.append(...tops.map(({ group }) => group));
  root.append(bar);
  let restoreFocus = () => {};
  let isAltAlone = false;

  window.addEventListener("keydown", onPageKey, { capture: true, signal });
  window.addEventListener("keyup", onPageKeyUp, { signal });
  window.addEventListener("pointerdown", onPointerDown, { capture: true, signal });
  window.addEventListener("blur", () => document.hasFocus() || hide(), { signal });
  bar.addEventListener("keydown", onMenuKey);
  bar.addEventListener("focusout", ({ relatedTarget }) => {
    if (!(relatedTarget instanceof Node) || bar.contains(relatedTarget)) return;
    restoreFocus = () => {}; // Keep the focus where the page has moved it.
    hide();
  });
  world.orvaneMenus = {
    open: show,
    remove() {
      stop.abort();
      holder.remove();
    },
  };

  function createElement<Name extends "div" | "button" | "span">(
    name: Name,
    properties: object,
  ): HTMLElementTagNameMap[Name] {
    return Object.assign(document.createElement(name), properties);
  }

  function makeItem(item: MenuItemData | "separator"): HTMLElement {
    if (item === "separator") return createElement("div", { role: "separator" });
    const isRadio = item.isChosen !== undefined;
    const button = createElement("button", { role: isRadio ? "menuitemradio" : "menuitem", disabled: !item.isEnabled });
    if (isRadio) button.ariaChecked = String(item.isChosen);
    button.append(
      createElement("span", { textContent: item.label }),
      createElement("span", { className: "keys", textContent: item.keys }),
    );
    // "pointerenter" would also fire when the menu opens under a resting pointer.
    button.addEventListener("pointermove", () => button.focus());
    button.addEventListener("click", () => {
      hide();
      sendClick(item.id);
    });
    return button;
  }

  function show(): void {
    if (bar.matches(":popover-open")) return;
    const { orvaneFrame } = world;
    const active = document.activeElement;
    const field = active && active === (orvaneFrame?.getRootNode() as ShadowRoot)?.host ? orvaneFrame : active;
    const selection = getSelection();
    const range = selection && selection.rangeCount > 0 ? selection.getRangeAt(0) : undefined;
    restoreFocus = () => {
      if (field instanceof HTMLElement) field.focus({ preventScroll: true });
      if (!range || !(field instanceof HTMLElement) || !field.isContentEditable) return;
      selection?.removeAllRanges();
      selection?.addRange(range);
    };
    document.documentElement.append(holder);
    bar.showPopover();
    tops[0]?.top.focus();
  }

  function hide(): void {
    isAltAlone = false;
    if (!bar.matches(":popover-open")) return;
    closeMenus();
    bar.hidePopover();
    holder.remove();
    restoreFocus();
  }

  function isMenuOpen(): boolean {
    return tops.some(({ list }) => !list.hidden);
  }

  function openMenu(index: number): void {
    closeMenus();
    const { top, list } = tops[(index + tops.length) % tops.length] ?? {};
    if (!top || !list) return;
    list.hidden = false;
    top.ariaExpanded = "true";
    enabledButtonsOf(list)[0]?.focus();
  }

  function closeMenus(): void {
    for (const { top, list } of tops) {
      list.hidden = true;
      top.ariaExpanded = "false";
    }
  }

  function enabledButtonsOf(list: HTMLElement): HTMLButtonElement[] {
    return [...list.querySelectorAll("button")].filter(({ disabled }) => !disabled);
  }

  function onMenuKey(event: KeyboardEvent): void {
    const focused = root.activeElement;
    const current = tops.findIndex(({ group }) => group.contains(focused));
    const { top, list } = tops[current] ?? {};
    if (!top || !list) return;
    event.stopPropagation();
    const items = enabledButtonsOf(list);
    const at = focused instanceof HTMLButtonElement ? items.indexOf(focused) : -1;
    const focusItem = (index: number) => items[(index + items.length) % items.length]?.focus();
    const moveTo = (index: number) => {
      if (isMenuOpen()) openMenu(index);
      else tops[(index + tops.length) % tops.length]?.top.focus();
    };
    switch (event.key) {
      case "ArrowRight":
        moveTo(current + 1);
        break;
      case "ArrowLeft":
        moveTo(current - 1);
        break;
      case "ArrowDown":
        if (list.hidden) openMenu(current);
        else focusItem(at + 1);
        break;
      case "ArrowUp":
        if (list.hidden) openMenu(current);
        focusItem(at - 1);
        break;
      case "Home":
        focusItem(0);
        break;
      case "End":
        focusItem(-1);
        break;
      case "Escape":
        if (list.hidden) hide();
        else {
          closeMenus();
          top.focus();
        }
        break;
      case "Tab":
        hide();
        break;
      default: {
        const letter = event.key.toLowerCase();
        const candidates = list.hidden ? tops.map((entry) => entry.top) : [...items.slice(at + 1), ...items];
        const match =
          letter.length === 1 && candidates.find((item) => item.textContent?.toLowerCase().startsWith(letter));
        if (!match) return;
        if (list.hidden) openMenu(tops.findIndex((entry) => entry.top === match));
        else match.focus();
      }
    }
    event.preventDefault();
  }

  function onPageKey(event: KeyboardEvent): void {
    isAltAlone = event.key === "Alt" && !event.ctrlKey && !event.metaKey && !event.shiftKey && !event.repeat;
    const isF10 = event.key === "F10" && !event.ctrlKey && !event.altKey && !event.metaKey && !event.shiftKey;
    const isForPage = ({ pageTakesKeysIn }: MenuChord) =>
      pageTakesKeysIn !== undefined && event.target instanceof Element && event.target.closest(pageTakesKeysIn);
    const chord = chords.find((candidate) => isPressed(event, candidate) && !isForPage(candidate));
    if (!isF10 && !chord) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (chord) sendClick(chord.id);
    else if (bar.matches(":popover-open")) hide();
    else show();
  }

  function onPageKeyUp(event: KeyboardEvent): void {
    if (event.key !== "Alt" || !isAltAlone) return;
    isAltAlone = false;
    if (event.defaultPrevented) return; // The page has used the key, for example to measure distances.
    event.preventDefault();
    if (bar.matches(":popover-open")) hide();
    else show();
  }

  function onPointerDown(event: PointerEvent): void {
    isAltAlone = false;
    if (event.target !== holder) hide();
  }
}
