/**
 * For a button that takes the place of a used one at once, as the next request's does, or Stop that of Send: the second
 * half of a double click would press what the person has not read.
 */
export function onFirstClick(act: () => void): (click: Pick<MouseEvent, "detail">) => void {
  return ({ detail: clicksInARow }) => {
    if (clicksInARow <= 1) act();
  };
}
