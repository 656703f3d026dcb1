/** A second tap within this time and distance, in CSS pixels, belongs to a double tap. */
const DOUBLE_TAP_MS = 500;
const DOUBLE_TAP_DISTANCE = 40;

let lastPress: PointerEvent | undefined;
/** Whether the last press was the second of a double tap. Phones report a click count of 1 for each tap. */
let isSecondTap = false;

globalThis.addEventListener?.("pointerdown", notePress, { capture: true });

function notePress(press: PointerEvent): void {
  isSecondTap =
    press.pointerType === "touch" &&
    lastPress !== undefined &&
    press.timeStamp - lastPress.timeStamp < DOUBLE_TAP_MS &&
    Math.hypot(press.clientX - lastPress.clientX, press.clientY - lastPress.clientY) < DOUBLE_TAP_DISTANCE;
  lastPress = press;
}

/**
 * Ignores the second click of a double click or double tap. Use it for a button that appears in place of one just
 * clicked, such as Stop after Send, so that the user does not press it unread.
 */
export function onFirstClick(act: () => void): (click: Pick<MouseEvent, "detail">) => void {
  return ({ detail: clicksInARow }) => {
    // Keyboards and assistive technology click with a count of 0.
    if (clicksInARow === 0 || (clicksInARow === 1 && !isSecondTap)) act();
  };
}
