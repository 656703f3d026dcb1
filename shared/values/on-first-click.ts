/**
 * Ignores the second click of a double click. Use it for a button that appears in place of one just clicked, such as
 * Stop after Send, so that the user does not press it unread.
 */
export function onFirstClick(act: () => void): (click: Pick<MouseEvent, "detail">) => void {
  return ({ detail: clicksInARow }) => {
    if (clicksInARow <= 1) act();
  };
}
