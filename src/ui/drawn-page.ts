import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";

/**
 * For tests: an empty page that draws one thing, and hands for it. Keys go to what has focus; a press does what a mouse
 * does, in its order.
 */
export async function drawPage(element: ReactNode) {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  document.body.innerHTML = '<div id="root"></div>';
  const root = createRoot(document.getElementById("root") ?? document.body);
  await act(async () => root.render(element));
  return {
    draw: (changed: ReactNode) => act(async () => root.render(changed)),
    leave: () => act(async () => root.unmount()),
  };
}

/** The topmost button, menu item or switch of that name. */
export function button(name: string): HTMLElement {
  const found = [...document.querySelectorAll<HTMLElement>('button, [role="button"]')].findLast(
    (element) => nameOf(element) === name,
  );
  if (!found) throw new Error(`There is no button "${name}"`);
  return found;
}

/** The name of what has focus; empty when nothing has. */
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

export async function click(element: HTMLElement): Promise<void> {
  const details = { bubbles: true, cancelable: true, composed: true };
  await act(async () => {
    element.dispatchEvent(new PointerEvent("pointerdown", { ...details, pointerType: "mouse" }));
  });
  await act(async () => {
    if (element.dispatchEvent(new MouseEvent("mousedown", details))) focusAround(element);
  });
  await act(async () => {
    if (element.isConnected) element.dispatchEvent(new MouseEvent("click", details));
  });
}

function nameOf(element: Element): string {
  return element.getAttribute("aria-label") ?? element.textContent;
}

function focusAround(element: HTMLElement): void {
  const target = element.closest<HTMLElement>("button, input, [tabindex]");
  if (target) target.focus();
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
