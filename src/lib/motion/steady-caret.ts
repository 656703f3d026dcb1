const BLINKING_MS = 30_000;

/**
 * Stops the text caret from blinking once there has been no input for a while. Each blink redraws the window, which
 * takes more processor time than everything else that an idle window does.
 */
export function steadyCaretWhenIdle(): void {
  const { dataset } = document.documentElement;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function blink() {
    delete dataset.caret;
    clearTimeout(timer);
    timer = setTimeout(() => {
      dataset.caret = "steady";
    }, BLINKING_MS);
  }
  for (const type of ["keydown", "pointerdown", "focusin"]) addEventListener(type, blink, { capture: true });
  blink();
}
