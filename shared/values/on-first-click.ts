/** The maximum time and distance between the taps of a double tap, in milliseconds and CSS pixels. */
const DOUBLE_TAP_MS = 500;
const DOUBLE_TAP_DISTANCE = 40;

let lastPress: PointerEvent | undefined;
/**
 * Whether the last press was the second tap of a double tap. The click count does not show this, because phones report
 * 1 for each tap.
 */
let isSecondTap = false;

globalThis.addEventListener?.("pointerdown", detectDoubleTap, { capture: true });

function detectDoubleTap(press: PointerEvent): void {
  isSecondTap =
    press.pointerType === "touch" &&
    lastPress !== undefined &&
    press.timeStamp - lastPress.timeStamp < DOUBLE_TAP_MS &&
    Math.hypot(press.clientX - lastPress.clientX, press.clientY - lastPress.clientY) < DOUBLE_TAP_DISTANCE;
  lastPress = press;
}

/**
 * Wraps a click handler so that it ignores the second click of a double click or double tap. Use it for a button that
 * replaces the one just clicked, such as Stop after Send, which users could otherwise press by accident.
 */
export function onFirstClick(act: () => void): (click: Pick<MouseEvent, "detail">) => void {
  return ({ detail: clicksInARow }) => {
    // Clicks by keyboard or assistive technology have a count of 0.
    if (clicksInARow === 0 || (clicksInARow === 1 && !isSecondTap)) act();
  };
}
