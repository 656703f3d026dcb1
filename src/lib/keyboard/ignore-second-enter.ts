/** How long after the focus change a second Enter counts as part of a double press. */
const SECOND_ENTER_MS = 300;

/** Whether the last input was the Enter key. After a click, an Enter is always intended. */
let wasEnterLast = false;
for (const type of ["keydown", "pointerdown"]) {
  const rememberIfEnter = (event: Event) => {
    wasEnterLast = event instanceof KeyboardEvent && event.key === "Enter";
  };
  globalThis.addEventListener?.(type, rememberIfEnter, { capture: true });
}

/**
 * Ignores a second Enter right after the first one has moved the focus to a message box, because it would send the
 * draft. Call it after each such focus change, for example when a conversation has opened.
 */
export function ignoreSecondEnter(field: HTMLElement): void {
  if (!wasEnterLast) return;
  const focusedAt = performance.now();
  const waiting = new AbortController();
  const options = { capture: true, signal: waiting.signal };
  field.addEventListener("input", () => waiting.abort(), options);
  field.addEventListener(
    "keydown",
    (event) => {
      waiting.abort();
      if (event.key !== "Enter" || event.timeStamp - focusedAt > SECOND_ENTER_MS) return;
      event.preventDefault();
      event.stopPropagation();
    },
    options,
  );
}
