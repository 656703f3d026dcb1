import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";

/**
 * Test support: renders an element into an empty document. In this module, `press` sends a key to the focused element,
 * `click` fires the mouse events in browser order, and `fill` replaces the text of an input.
 */
export async function renderPage(element: ReactNode) {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  document.body.innerHTML = '<div id="root"></div>';
  const root = createRoot(document.getElementById("root") ?? document.body);
  await act(async () => root.render(element));
  return {
    rerender: (changed: ReactNode) => act(async () => root.render(changed)),
    unmount: () => act(async () => root.unmount()),
  };
}

/** The last button, menu item or switch with this accessible name, which is the one in the topmost layer. */
export function button(name: string): HTMLElement {
  const found = [...document.querySelectorAll<HTMLElement>('button, [role="button"]')].findLast(
    (element) => nameOf(element) === name,
  );
  if (!found) throw new Error(`There is no button "${name}"`);
  return found;
}

/** The accessible name of the focused element; empty if nothing has focus. */
export function focused(): string {
  const element = document.activeElement;
  return element && element !== document.body ? nameOf(element) : "";
}

export async function press(key: string, options: KeyboardEventInit = {}): Promise<void> {
  const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...options });
  await act(async () => {
    (document.activeElement ?? document.body).dispatchEvent(event);
  });
}

/** Replaces the text of `input`, by default the first input on the page. */
export async function fill(text: string, input = document.querySelector("input")): Promise<void> {
  if (!input) throw new Error("There is no input");
  await act(async () => {
    Reflect.set(HTMLInputElement.prototype, "value", text, input); // Bypasses React's tracking of the value; otherwise React would ignore the change event.
    input.dispatchEvent(new Event("input", { bubbles: true }));
  });
}

export async function click(element: HTMLElement): Promise<void> {
  const details = { bubbles: true, cancelable: true, composed: true };
  await act(async () => {
    element.dispatchEvent(new PointerEvent("pointerdown", { ...details, pointerType: "mouse" }));
  });
  await act(async () => {
    if (element.dispatchEvent(new MouseEvent("mousedown", details))) focusClosestControl(element);
  });
  await act(async () => {
    if (element.isConnected) element.dispatchEvent(new MouseEvent("click", details));
  });
}

function nameOf(element: Element): string {
  return element.getAttribute("aria-label") ?? element.textContent;
}

function focusClosestControl(element: HTMLElement): void {
  const target = element.closest<HTMLElement>("button, input, [tabindex]");
  if (target) target.focus();
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
