/**
 * Runs the callback if this click becomes a double click, whichever element gets the second click. Opening a thread
 * moves its row, so a plain dblclick handler would fire on a neighbour.
 */
export function onSecondClick({ detail }: { readonly detail: number }, act: () => void): void {
  if (detail !== 1) return; // keyboard activation, or not the first click
  const next = { capture: true, once: true };
  window.addEventListener(
    "mousedown",
    (press) => {
      if (press.detail !== 2 || press.button !== 0) return;
      press.preventDefault(); // keep focus where it is
      window.addEventListener(
        "click",
        (click) => {
          if (click.detail !== 2) return;
          click.stopPropagation();
          act();
        },
        next,
      );
    },
    next,
  );
}
