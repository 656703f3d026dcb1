/**
 * Makes a double click of this click if a second one follows, whatever lies under the pointer by then: a thread that
 * opens moves up its list, and its neighbour would get the second half.
 */
export function onSecondClick({ detail }: { readonly detail: number }, act: () => void): void {
  if (detail !== 1) return; // a key
  const next = { capture: true, once: true };
  window.addEventListener(
    "mousedown",
    (press) => {
      if (press.detail !== 2 || press.button !== 0) return;
      press.preventDefault(); // the focus stays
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
