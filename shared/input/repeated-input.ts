/**
 * Ignores the second click of a double click, and the repeated key events of a held key, if they hit another control
 * than the first one. That happens when the first click moves a list up under the pointer, or opens a dialog that takes
 * the focus.
 */

/** The maximum time and distance between the taps of a double tap, in milliseconds and CSS pixels. */
const DOUBLE_TAP_MS = 500;
const DOUBLE_TAP_DISTANCE = 40;

const CONTROLS = [
  ...["a", "button", "label", "summary", "input:is([type=checkbox], [type=radio])"],
  ...["button", "checkbox", "option", "radio", "switch", "tab"].map((role) => `[role=${role}]`),
  "[role^=menuitem]",
].join();

const LAYERS = "[role=dialog], [role=alertdialog], [role=menu]";

interface Press {
  readonly event: PointerEvent;
  readonly control: Element | null;
  /** The dialog or menu that contained the control. */
  readonly layer: Element | null;
}

let press: Press | undefined;
let previousPress: Press | undefined;
/** All controls on the page before the last click was handled. */
let controlsAtLastClick = new WeakSet<Element>();
/** The element on which the Enter or Space key went down that is still held. */
let pressedOn: EventTarget | null = null;

/** Installs the guards for the whole page. Call it before anything else listens to keys or clicks. */
export function guardRepeatedInput(): void {
  addEventListener("keydown", guardKey, { capture: true });
  addEventListener("keyup", releaseKey, { capture: true });
  addEventListener("click", guardClick, { capture: true });
}

/**
 * Wraps a click handler so that it ignores the second click of a double click or double tap. Use it for a button that
 * stays in place but acts on something else after the first click, such as the next request.
 */
export function onFirstClick(act: () => void): (click: Pick<MouseEvent, "detail">) => void {
  return (click) => {
    if (!isSecondClick(click)) act();
  };
}

globalThis.addEventListener?.("pointerdown", recordPress, { capture: true });

function recordPress(event: PointerEvent): void {
  previousPress = press;
  const control = controlOf(event.target);
  press = { event, control, layer: layerOf(control) };
}

function guardClick(click: MouseEvent): void {
  const control = controlOf(click.target);
  if (control && previousPress && isSecondClick(click) && !isMeant(control, previousPress)) {
    click.preventDefault();
    click.stopPropagation();
  }
  controlsAtLastClick = new WeakSet(document.querySelectorAll(CONTROLS));
}

/** Whether the user intended the second click for this control. */
function isMeant(control: Element, { event, ...first }: Press): boolean {
  if (control === first.control) return true;
  // The first control has stayed in place, so the pointer has moved to a neighbour.
  if (controlOf(document.elementFromPoint(event.clientX, event.clientY)) === first.control) return true;
  // A new control with the same name counts as the same one, such as "Next" in the next step of a wizard. In another
  // dialog or menu, however, it does something else, such as the "Delete" that confirms the one in a menu.
  if (first.control === null || layerOf(control) !== first.layer) return false;
  return nameOf(control) === nameOf(first.control) && !controlsAtLastClick.has(control);
}

function isSecondClick({ detail: clicksInARow }: Pick<MouseEvent, "detail">): boolean {
  // Clicks by keyboard or assistive technology have a count of 0. Phones report 1 for each tap.
  return clicksInARow > 1 || (clicksInARow === 1 && isDoubleTap(press?.event, previousPress?.event));
}

function isDoubleTap(tap: PointerEvent | undefined, previous: PointerEvent | undefined): boolean {
  return (
    tap?.pointerType === "touch" &&
    previous !== undefined &&
    tap.timeStamp - previous.timeStamp < DOUBLE_TAP_MS &&
    Math.hypot(tap.clientX - previous.clientX, tap.clientY - previous.clientY) < DOUBLE_TAP_DISTANCE
  );
}

function guardKey(event: KeyboardEvent): void {
  if (event.key !== "Enter" && event.key !== " ") return;
  if (!event.repeat) pressedOn = event.target;
  else if (event.target !== pressedOn || !acceptsHeldKey(event)) {
    event.preventDefault();
    event.stopPropagation();
  }
}

function releaseKey({ key }: KeyboardEvent): void {
  if (key === "Enter" || key === " ") pressedOn = null;
}

/** A held key types spaces and line breaks, and steps through search hits. It neither clicks nor submits again. */
function acceptsHeldKey({ key, target }: KeyboardEvent): boolean {
  if (!(target instanceof Element) || target.matches(CONTROLS)) return false;
  return key !== " " && target.matches("input") ? target.closest("[role=search]") !== null : true;
}

/** The control that a click on this element operates. A label's click is followed by one on its field. */
function controlOf(target: EventTarget | null): Element | null {
  const control = target instanceof Element ? target.closest(CONTROLS) : null;
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control;
}

function layerOf(control: Element | null): Element | null {
  return control?.closest(LAYERS) ?? null;
}

function nameOf(control: Element): string {
  return control.getAttribute("aria-label") ?? control.textContent;
}
