/**
 * For a button that answers a bot. The next request takes the place of an answered one at once, so the second half of a
 * double click would answer what the person has not read.
 */
export function onFirstClick(answer: () => void): (click: Pick<MouseEvent, "detail">) => void {
  return ({ detail: clicksInARow }) => {
    if (clicksInARow <= 1) answer();
  };
}
